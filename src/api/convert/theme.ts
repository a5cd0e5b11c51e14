/*
 * Turns theme response bodies into the plain records the rest of the program uses. Each exported
 * parser reads an unknown body with readJson against its own schema, then hands the message to a
 * converter for a theme or for a user's settings. Both converters throw when the id they depend on
 * is missing or empty, so a parser either returns records with those ids or fails as a whole.
 * Nothing is kept between calls.
 */
import { readJson, timestampToIso, toSafeNumber } from '../../schema/codec';
import {
  AdminListThemesResponseSchema,
  AdminUpsertThemeResponseSchema,
  ListThemesResponseSchema,
  ThemeAppearance,
  UpdateMyThemeSettingsResponseSchema,
  type Theme,
  type UserThemeSettings,
} from '../../schema/gen/parlevo/v1/theme_pb';
import type { ThemeCatalogRecord, ThemeRecord, ThemeSettingsRecord } from '../records/theme';
import { listedNames } from './enumMaps';
import { withoutAbsent } from './shared';

/**
 * UNSPECIFIED and SYSTEM both read as 'system', so a record cannot tell a user who chose it from
 * one with no choice stored.
 */
const themeAppearanceNames = listedNames({
  [ThemeAppearance.UNSPECIFIED]: 'system',
  [ThemeAppearance.SYSTEM]: 'system',
  [ThemeAppearance.LIGHT]: 'light',
  [ThemeAppearance.DARK]: 'dark',
});

/**
 * Accepts undefined so that callers can pass an optional message field directly; a missing theme
 * and an empty id end in the same error. An empty description or preview URL becomes undefined,
 * but an empty name is kept.
 */
function toThemeRecord(theme: Theme | undefined): ThemeRecord {
  if (!theme?.themeId) throw new Error('Invalid API response: theme_id is required');
  return withoutAbsent<ThemeRecord>({
    theme_id: theme.themeId,
    name: theme.name,
    description: theme.description || undefined,
    sort_order: theme.sortOrder,
    active: theme.active,
    preview_image_url: theme.previewImageUrl || undefined,
    version: toSafeNumber(theme.version, 'theme.version'),
  });
}

/**
 * The effective id is required while theme_id may be empty, in which case it becomes undefined.
 * Callers can therefore rely on effective_theme_id alone.
 */
function toThemeSettingsRecord(settings: UserThemeSettings | undefined): ThemeSettingsRecord {
  if (!settings?.effectiveThemeId) throw new Error('Invalid API response: effective_theme_id is required');
  return withoutAbsent<ThemeSettingsRecord>({
    theme_id: settings.themeId || undefined,
    effective_theme_id: settings.effectiveThemeId,
    appearance: themeAppearanceNames(settings.appearance),
    updated_at: timestampToIso(settings.updatedAt),
  });
}

/**
 * Rebuilds each offering with its theme and nothing else. One offering without a usable theme, or
 * missing settings, rejects the whole catalog.
 */
export function parseListThemesResponse(body: unknown): ThemeCatalogRecord {
  const { offerings, settings } = readJson(ListThemesResponseSchema, body);
  return {
    offerings: offerings.map(({ theme }) => ({ theme: toThemeRecord(theme) })),
    settings: toThemeSettingsRecord(settings),
  };
}

export function parseUpdateMyThemeSettingsResponse(body: unknown): ThemeSettingsRecord {
  return toThemeSettingsRecord(readJson(UpdateMyThemeSettingsResponseSchema, body).settings);
}

export function parseAdminListThemesResponse(body: unknown): ThemeRecord[] {
  return readJson(AdminListThemesResponseSchema, body).themes.map(toThemeRecord);
}

export function parseAdminUpsertThemeResponse(body: unknown): ThemeRecord {
  return toThemeRecord(readJson(AdminUpsertThemeResponseSchema, body).theme);
}
