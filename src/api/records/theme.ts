// The skins that the service offers, and the one that the user chose.

export type ThemeAppearance = 'system' | 'light' | 'dark';

export interface ThemeRecord {
  theme_id: string;
  name: string;
  description?: string;
  sort_order: number;
  active: boolean;
  preview_image_url?: string;
  /** Counts the changes; the next one names the version that it was made on. */
  version: number;
}

export interface ThemeSettingsRecord {
  /** The user's choice. */
  theme_id?: string;
  /** The skin in force, chosen or not. */
  effective_theme_id: string;
  appearance?: ThemeAppearance;
  updated_at?: string;
}

export interface ThemeCatalogRecord {
  offerings: { theme: ThemeRecord }[];
  settings: ThemeSettingsRecord;
}
