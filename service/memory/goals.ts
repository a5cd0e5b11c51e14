// What the user wants to reach, and how far it has come.
import {
  CreateProfileGoalRequestSchema,
  DeleteProfileGoalRequestSchema,
  DeleteProfileGoalResponseSchema,
  ListProfileGoalsRequestSchema,
  ListProfileGoalsResponseSchema,
  ProfileGoalSchema,
  ProfileGoalStatus,
  ProfileResourceOrigin,
  UpdateProfileGoalRequestSchema,
  type ProfileGoal,
  type UpdateProfileGoalRequest,
} from '../../src/schema/gen/parlevo/v1/profile_pb';
import { Failure } from '../core/errors';
import type { Service } from '../pieces';
import { createKeepsakes, type Keepsakes } from './keepsakes';

/** As many as the profile brings along, so that the first page holds nothing new. */
export const goalsPageSize = 100;

/**
 * Serves the routes that list, create, change and delete a user's goals, and returns the store
 * behind them so that other code can use it too. The handlers pass the caller's user id to the
 * store with each call. What is to be written goes through `checked`; for a change, `changeOf`
 * first narrows the request to the fields listed here. `origin` is not among them, so it stays as
 * it was set on creation.
 */
const changeable = ['content', 'status', 'progressCurrent', 'progressTarget', 'progressUnit'] as const;
type Change = Pick<ProfileGoal, (typeof changeable)[number]>;

export function addGoals({ database, routes }: Service): Keepsakes<ProfileGoal> {
  const goals = createKeepsakes(database, {
    schema: ProfileGoalSchema,
    idField: 'goalId',
    name: 'goal',
    notFoundCode: 'PROFILE_RESOURCE_NOT_FOUND',
    etagCode: 'PROFILE_RESOURCE_ETAG_MISMATCH',
  });

  routes.route(
    'GET /profile/goals',
    { request: ListProfileGoalsRequestSchema, response: ListProfileGoalsResponseSchema },
    ({ request: { page, status, origin }, caller }) => {
      const { rows, pageInfo } = goals.page(caller.userId, page, {
        filter: { status, origin },
        usual: goalsPageSize,
      });
      return { goals: rows, pageInfo };
    },
  );

  routes.route(
    'POST /profile/goals',
    { request: CreateProfileGoalRequestSchema, response: ProfileGoalSchema, idempotent: 'same-body-only' },
    ({ request, caller: { userId } }) => {
      // `origin` is set here and not read from the request. An unspecified status is 0, which `||`
      // turns into ACTIVE; `??` would let the 0 through.
      const { content, progressCurrent, progressTarget, progressUnit } = request;
      return goals.add(
        userId,
        checked({
          content,
          status: request.status || ProfileGoalStatus.ACTIVE,
          progressCurrent,
          progressTarget,
          progressUnit,
          origin: ProfileResourceOrigin.USER_CREATED,
        }),
      );
    },
  );

  routes.route(
    'PATCH /profile/goals/{goal_id}',
    { request: UpdateProfileGoalRequestSchema, response: ProfileGoalSchema },
    ({ request, caller: { userId } }) => {
      return goals.change(userId, request.goalId, () => checked(changeOf(request)), request.expectedEtag);
    },
  );

  routes.route(
    'DELETE /profile/goals/{goal_id}',
    { request: DeleteProfileGoalRequestSchema, response: DeleteProfileGoalResponseSchema },
    ({ request: { goalId, expectedEtag }, caller: { userId } }) => {
      goals.remove(userId, goalId, expectedEtag);
      return {};
    },
  );

  return goals;
}

/** The fields that the mask names, absent ones as zero; without a mask all of them. */
function changeOf(request: UpdateProfileGoalRequest): Partial<Change> {
  // Paths in snake case are matched to the message's field names: `progress_current` becomes
  // `progressCurrent`, and `status` stays as it is. No mask leaves `paths` undefined, while a mask
  // without paths gives an empty list and changes no field.
  const paths = request.updateMask?.paths.map((path) =>
    path.replace(/_(\w)/g, (_underscore, letter: string) => letter.toUpperCase()),
  );
  const unknown = paths?.find((path) => !changeable.some((field) => field === path));
  if (unknown) throw new Failure('invalid', 'UPDATE_MASK_INVALID', `A goal has no field "${unknown}".`);
  const fields = changeable.filter((field) => !paths || paths.includes(field));
  // A named field gets its key even when its value is undefined. So a mask of `content` without
  // any content still reaches the title check in `checked` and fails there.
  return Object.fromEntries(fields.map((field) => [field, request[field]]));
}

function checked<Given extends Partial<Change>>(change: Given): Given {
  // A change whose mask doesn't name `content` has no such key, and then no title is asked for.
  if ('content' in change && !change.content?.title.trim())
    throw new Failure('invalid', 'GOAL_TITLE_MISSING', 'Enter a name for the goal.');
  if ((change.progressCurrent ?? 0) < 0 || (change.progressTarget ?? 0) < 0)
    throw new Failure('invalid', 'GOAL_PROGRESS_INVALID', 'Progress can’t be below 0.');
  return change;
}
