// Themes: what administrators say about the client's skins, and which one each user has chosen.
import type { MessageInitShape } from '@bufbuild/protobuf';
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import { defaultSkinId, skinIds } from '../../src/core/ui/skinIds';
import { translationsZh } from '../../src/i18n/zh';
import {
  AdminListThemesRequestSchema,
  AdminListThemesResponseSchema,
  AdminUpsertThemeRequestSchema,
  AdminUpsertThemeResponseSchema,
  ListThemesRequestSchema,
  ListThemesResponseSchema,
  ThemeAppearance,
  ThemeSchema,
  UpdateMyThemeSettingsRequestSchema,
  UpdateMyThemeSettingsResponseSchema,
} from '../../src/schema/gen/parlevo/v1/theme_pb';
import { Failure } from '../core/errors';
import { checkEtag } from '../core/etags';
import type { Service } from '../pieces';

interface ThemeRow {
  themeId: string;
  name: string;
  description: string;
  sortOrder: number;
  /**
   * 1 when users may choose it, 0 when it is withdrawn. SQLite has no boolean type of its own.
   */
  active: number;
  previewImageUrl: string;
  /**
   * Begins at 1 and grows by one with each save; a theme without a row counts as 0.
   */
  version: number;
  createdAt: number;
  updatedAt: number;
}

interface SettingsRow {
  themeId: string;
  appearance: ThemeAppearance;
  updatedAt: number;
}

export function addThemes({ database, routes }: Service): void {
  // Two statements below insert by position, so the order of the columns here is part of their
  // contract. The chosen theme_id has no foreign key: settings are not tied to an existing row.
  database.tables('themes', [
    `CREATE TABLE themes (
       theme_id TEXT PRIMARY KEY,
       name TEXT NOT NULL,
       description TEXT NOT NULL,
       sort_order INTEGER NOT NULL,
       active INTEGER NOT NULL,
       preview_image_url TEXT NOT NULL,
       version INTEGER NOT NULL,
       created_at INTEGER NOT NULL,
       updated_at INTEGER NOT NULL
     ) STRICT;
     CREATE TABLE theme_settings (
       user_id INTEGER PRIMARY KEY REFERENCES users (id),
       theme_id TEXT NOT NULL,
       appearance INTEGER NOT NULL,
       updated_at INTEGER NOT NULL
     ) STRICT`,
  ]);
  const find = database.prepare<[string], ThemeRow>('SELECT * FROM themes WHERE theme_id = ?');
  // The parameter is the lowest value of active to include: 1 gives the offered themes, 0 gives
  // the withdrawn ones as well. Equal sort orders fall back to the id, which keeps the order
  // stable.
  const list = database.prepare<[number], ThemeRow>(
    'SELECT * FROM themes WHERE active >= ? ORDER BY sort_order, theme_id',
  );
  const save = database.prepare(
    `INSERT INTO themes
     VALUES (@themeId, @name, @description, @sortOrder, @active, @previewImageUrl, @version, @now, @now)
     ON CONFLICT (theme_id) DO UPDATE SET name = @name, description = @description, sort_order = @sortOrder,
       active = @active, preview_image_url = @previewImageUrl, version = @version, updated_at = @now`,
  );
  const settingsOf = database.prepare<[number], SettingsRow>(
    'SELECT theme_id, appearance, updated_at FROM theme_settings WHERE user_id = ?',
  );
  // Replaces the whole row, so the caller has to pass along whatever should be kept.
  const saveSettings = database.prepare('INSERT OR REPLACE INTO theme_settings VALUES (?, ?, ?, ?)');

  // Each skin of the client begins with the client's own words for it, in the language of the administration console.
  for (const [sortOrder, themeId] of skinIds.entries()) {
    // A row that exists is left alone. Otherwise each start would undo what administrators
    // changed, and offer withdrawn skins again.
    if (find.get(themeId)) continue;
    // The name is found under the id itself and the description under the id with "Desc" behind
    // it: "ink" and "inkDesc". A new skin needs both entries.
    const { [themeId]: name, [`${themeId}Desc` as const]: description } = translationsZh.skin;
    // The position in skinIds becomes the sort order. This runs while the service is being set up,
    // so the save statement has to be prepared above.
    write({ themeId, name, description, sortOrder, active: true }, 1);
  }

  // Stores the theme as given, without comparing versions; that is up to the caller. Fields that
  // were left out get their defaults here, not the values of the old row.
  function write(theme: MessageInitShape<typeof ThemeSchema>, version: number): void {
    const { themeId, name, description = '', sortOrder = 0, active, previewImageUrl = '' } = theme;
    const now = Date.now();
    save.run({
      themeId,
      name,
      description,
      sortOrder,
      active: active ? 1 : 0,
      previewImageUrl,
      version,
      now,
    });
  }

  /** `supported` are the skins that the client can draw. */
  function settingsMessage(userId: number, supported?: string[]) {
    const settings = settingsOf.get(userId);
    // The row is looked up anew each time, so a theme that was withdrawn after it was chosen stops
    // being in force at once.
    const chosen = settings && find.get(settings.themeId);
    // Without a list of supported skins the chosen one is compared with itself, and only active
    // decides. With "ink" chosen and only "default" supported, themeId stays "ink" while
    // effectiveThemeId becomes "default".
    const inForce = chosen?.active === 1 && (supported ?? [chosen.themeId]).includes(chosen.themeId);
    return {
      themeId: settings?.themeId,
      effectiveThemeId: inForce ? chosen.themeId : defaultSkinId,
      appearance: settings?.appearance ?? ThemeAppearance.SYSTEM,
      updatedAt: settings && timestampFromMs(settings.updatedAt),
    };
  }

  routes.route(
    'GET /themes',
    { request: ListThemesRequestSchema, response: ListThemesResponseSchema },
    ({ request: { supportedThemeIds }, caller }) => ({
      offerings: list
        .all(1)
        .filter(({ themeId }) => supportedThemeIds.includes(themeId))
        .map((row) => ({ theme: toMessage(row) })),
      settings: settingsMessage(caller.userId, supportedThemeIds),
    }),
  );

  routes.route(
    'PATCH /themes/settings',
    { request: UpdateMyThemeSettingsRequestSchema, response: UpdateMyThemeSettingsResponseSchema },
    ({ request, caller: { userId } }) => {
      // An unknown theme and a withdrawn one get the same answer. A request that names no theme
      // skips this check, so the appearance can be changed even while the stored theme is
      // withdrawn.
      if (request.themeId && find.get(request.themeId)?.active !== 1)
        throw new Failure('notFound', 'THEME_NOT_FOUND', 'This theme is not offered.');
      // Read before saving, because the statement replaces the row: what the request leaves out is
      // filled in from here.
      const current = settingsOf.get(userId);
      const themeId = request.themeId ?? current?.themeId ?? '';
      const appearance = request.appearance ?? current?.appearance ?? ThemeAppearance.SYSTEM;
      saveSettings.run(userId, themeId, appearance, Date.now());
      // This request doesn't say which skins the client can draw, so the effective theme is judged
      // by active alone.
      return { settings: settingsMessage(userId) };
    },
  );

  routes.route(
    'GET /admin/themes',
    {
      request: AdminListThemesRequestSchema,
      response: AdminListThemesResponseSchema,
      for: 'administrators',
    },
    ({ request }) => ({ themes: list.all(request.includeInactive ? 0 : 1).map(toMessage) }),
  );

  routes.route(
    'PUT /admin/themes/{theme_id}',
    {
      request: AdminUpsertThemeRequestSchema,
      response: AdminUpsertThemeResponseSchema,
      for: 'administrators',
    },
    ({ request: { theme, expectedVersion }, path: { theme_id: themeId = '' } }) => {
      // Catches a request without a theme as well as a name made of spaces.
      if (!theme?.name.trim()) throw new Failure('invalid', 'THEME_NAME_MISSING', 'A theme needs a name.');
      // settingsMessage falls back to this theme without looking at its row, so it has to stay
      // active.
      if (!theme.active && themeId === defaultSkinId)
        throw new Failure('invalid', 'THEME_REQUIRED', 'This theme is always offered.');
      // With version 1 stored, a save that expects 1 writes 2; a second save that still expects 1
      // is refused. For a new theme the comparison is with 0.
      const version = find.get(themeId)?.version ?? 0;
      // Nothing is awaited between reading the version and writing the next one, so no other
      // request of this process can slip in between.
      checkEtag(String(expectedVersion), String(version), 'THEME_VERSION_MISMATCH');
      // The id in the path wins over the one in the body.
      write({ ...theme, themeId }, version + 1);
      // Read back rather than built from the request, because created_at is known to the row
      // alone. The row surely exists after the write.
      return { theme: toMessage(find.get(themeId)!) };
    },
  );
}

/**
 * Shared by the routes for users and administrators. Protobuf holds 64-bit integers as BigInt,
 * hence the conversion of the version.
 */
function toMessage(row: ThemeRow) {
  return {
    themeId: row.themeId,
    name: row.name,
    description: row.description,
    sortOrder: row.sortOrder,
    active: row.active === 1,
    previewImageUrl: row.previewImageUrl,
    version: BigInt(row.version),
    createdAt: timestampFromMs(row.createdAt),
    updatedAt: timestampFromMs(row.updatedAt),
  };
}
