// A person as the form holds them: all of it text, the way it is typed.
import type { RelationInput } from '../../../api/memory';
import type { ProfileRelationRecord, RelationRoleRecord, RelationType } from '../../../api/records/profile';

export const relationTypes = [
  'collaborator',
  'colleague',
  'friend',
  'family',
  'mentor',
  'spouse',
  'other',
] as const satisfies RelationType[];

export interface RelationFields {
  name: string;
  /** Separated by commas. */
  aliases: string;
  type: (typeof relationTypes)[number];
  customType: string;
  description: string;
}

export function relationFields(relation?: ProfileRelationRecord): RelationFields {
  return {
    name: relation?.person_name ?? '',
    aliases: relation?.aliases.join(', ') ?? '',
    type: relationTypes.find((type) => type === relation?.type) ?? 'colleague',
    customType: relation?.custom_type ?? '',
    description: relation?.description ?? '',
  };
}

export function canSaveRelation({ name, type, customType }: RelationFields): boolean {
  return name.trim() !== '' && (type !== 'other' || customType.trim() !== '');
}

/** The form shows one role; the others that are known stay. */
export function relationInput(
  relation: ProfileRelationRecord | undefined,
  fields: RelationFields,
): RelationInput {
  const shown = { type: fields.type, custom_type: fields.customType };
  return {
    person_name: fields.name.trim(),
    roles: [shown, ...furtherRoles(relation)].map(toRole),
    aliases: readAliases(relation, fields.aliases),
    reciprocal_roles: (relation?.reciprocal_roles ?? []).map(toRole),
    description: fields.description.trim() || undefined,
  };
}

export function furtherRoles(relation: ProfileRelationRecord | undefined): RelationRoleRecord[] {
  return relation?.roles.slice(1) ?? [];
}

/** A name may hold a comma itself: only what was typed is taken apart. */
function readAliases(relation: ProfileRelationRecord | undefined, text: string): string[] {
  if (relation && text === relationFields(relation).aliases) return relation.aliases;
  return text
    .split(',')
    .map((alias) => alias.trim())
    .filter(Boolean);
}

/** Only "other" is told in words. */
function toRole({ type, custom_type }: RelationRoleRecord): RelationRoleRecord {
  const words = type === 'other' ? custom_type?.trim() : '';
  return words ? { type, custom_type: words } : { type };
}
