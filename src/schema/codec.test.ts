import { create } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { LoginResponseSchema } from './gen/parlevo/v1/user_pb';
import { GetMomentResponseSchema, MomentSchema, MomentStatus } from './gen/parlevo/v1/moment_pb';
import { InitiateDirectAssetUploadResponseSchema } from './gen/parlevo/v1/asset_upload_pb';
import { isoToTimestamp, readJson, timestampToIso, toSafeId, writeJson, writeSnakeJson } from './codec';

test('reads both name styles, and passes over what this build does not know', () => {
  const moment = readJson(MomentSchema, {
    id: '7',
    occurred_at: '2026-03-01T08:05:09.12Z',
    updatedAt: null,
    status: 'MOMENT_STATUS_FROM_NEXT_YEAR',
    somethingNew: { deep: [1] },
  });
  expect(moment).toMatchObject({ id: 7n, status: MomentStatus.UNSPECIFIED });
  expect(timestampToIso(moment.occurredAt)).toBe('2026-03-01T08:05:09.120Z');
});

test('a text with half an emoji is read with a sign in its place', () => {
  expect(readJson(MomentSchema, { title: 'sail \ud83d today 😀' }).title).toBe('sail \ufffd today 😀');
});

test('takes a null beside the set member of a oneof group for an absent field', () => {
  const ticketOrAsset = Object.fromEntries(
    InitiateDirectAssetUploadResponseSchema.fields
      .filter((field) => field.oneof)
      .map((field) => [field.jsonName, null]),
  );
  const [first] = Object.keys(ticketOrAsset);
  const body = { ...ticketOrAsset, [first ?? '']: {} };
  expect(() => readJson(InitiateDirectAssetUploadResponseSchema, body)).not.toThrow();
});

test('an answer without a body is refused, an empty one is a message of defaults', () => {
  for (const body of [null, undefined, ''])
    expect(() => readJson(LoginResponseSchema, body)).toThrow('empty body');
  expect(readJson(GetMomentResponseSchema, {})).toEqual(create(GetMomentResponseSchema));
});

test('writes ids as decimal texts and leaves defaults out', () => {
  const moment = create(MomentSchema, { id: 9007199254740993n, summaryRunId: 'r' });
  expect(writeJson(MomentSchema, moment)).toEqual({ id: '9007199254740993', summaryRunId: 'r' });
  expect(writeSnakeJson(MomentSchema, moment)).toEqual({ id: '9007199254740993', summary_run_id: 'r' });
});

test('times and ids that no record can hold', () => {
  expect(isoToTimestamp('next Tuesday')).toBeUndefined();
  expect(timestampToIso({ ...isoToTimestamp('2026-01-01')!, seconds: 10n ** 15n })).toBeUndefined();
  expect(toSafeId(9007199254740991n)).toBe(9007199254740991);
  expect(() => toSafeId(9007199254740992n)).toThrow('id 9007199254740992 超出安全整数范围');
});
