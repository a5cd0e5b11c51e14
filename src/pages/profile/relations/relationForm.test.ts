/*
 * Checks the way from a record to form fields and back to an input: what the form can't show must
 * survive, and typed text must be tidied.
 */
import { expect, test } from 'vitest';
import type { ProfileRelationRecord } from '../../../api/records/profile';
import { canSaveRelation, relationFields, relationInput } from './relationForm';

/**
 * The alias holds a comma, so splitting it would wrongly give two names.
 */
const mentorAndFriend: ProfileRelationRecord = {
  relation_id: '1',
  person_name: 'Ingrid',
  type: 'mentor',
  roles: [{ type: 'mentor' }, { type: 'friend' }],
  aliases: ['Solheim, Ingrid'],
  reciprocal_roles: [{ type: 'other', custom_type: ' pupil ' }],
};

test('a person keeps the roles and names that the form doesn’t show one by one', () => {
  const fields = relationFields(mentorAndFriend);
  // Only the first role is replaced; "friend" comes from the record.
  expect(relationInput(mentorAndFriend, { ...fields, type: 'colleague' })).toEqual({
    person_name: 'Ingrid',
    roles: [{ type: 'colleague' }, { type: 'friend' }],
    aliases: ['Solheim, Ingrid'],
    reciprocal_roles: [{ type: 'other', custom_type: 'pupil' }],
    description: undefined,
  });
});

test('names are taken apart at commas, and a relation in own words needs some', () => {
  // Splitting gives four pieces, two of them blank and dropped. The full-width comma doesn't
  // separate.
  const fields = { ...relationFields(), name: 'Li', aliases: 'Chen Li, , 陈，立,' };
  expect(relationInput(undefined, fields).aliases).toEqual(['Chen Li', '陈，立']);
  expect(canSaveRelation({ ...fields, type: 'other', customType: ' ' })).toBe(false);
  expect(canSaveRelation({ ...fields, type: 'other', customType: 'neighbour' })).toBe(true);
});
