// Other people with accounts, what they report, invite codes, and links to moments.
import { setTimeout as wait } from 'node:timers/promises';
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import {
  FeedbackCategory,
  FeedbackStatus,
  SubmitFeedbackResponseSchema,
} from '../../src/schema/gen/parlevo/v1/admin_pb';
import { CreateShareResponseSchema } from '../../src/schema/gen/parlevo/v1/share_pb';
import { visitAs, type Client } from './calls';
import type { PreparedService } from '../service';

/**
 * The administrator answers feedback and the other client makes the links, so both clients and the
 * two moments must exist before the filling starts.
 */
interface Parts {
  administratorId: number;
  administrator: Client;
  call: Client;
  moments: { workshop: number; partnerMeeting: number };
}

/**
 * The first entry is the one that uses up an invite code. Priya's has the status NEW and therefore
 * no handleNote.
 */
const others = [
  {
    name: 'Tom Okafor',
    email: 'tom@hutbound.example',
    feedback: {
      category: FeedbackCategory.BUG,
      content: 'The player jumps back to the beginning when I turn the phone.',
      page: '/moments/12',
      contact: 'tom@hutbound.example',
    },
    status: FeedbackStatus.HANDLING,
    handleNote: 'Seen on two phones, a fix is being tested.',
  },
  {
    name: 'Priya Raman',
    email: 'priya@hutbound.example',
    feedback: {
      category: FeedbackCategory.FEATURE,
      content: 'Could I print the minutes with large letters? My father reads them, too.',
      page: '/timeline',
    },
    status: FeedbackStatus.NEW,
  },
  {
    name: '苏婉',
    email: 'suwan@yunzhan.example',
    feedback: { category: FeedbackCategory.EXPERIENCE, content: '会议纪要很准，人名也对。谢谢！', page: '/' },
    status: FeedbackStatus.DONE,
    handleNote: '已转告团队，大家很高兴。',
  },
  {
    name: 'Jonas Weller',
    email: 'jonas@hutbound.example',
    feedback: {
      category: FeedbackCategory.OTHER,
      content: 'Please add a button that makes meetings shorter.',
      page: '/chat',
    },
    status: FeedbackStatus.WONTFIX,
    handleNote: 'If we knew how, we would.',
  },
];

const dayMs = 24 * 60 * 60 * 1000;

export async function fillAdministration(
  service: PreparedService,
  { administratorId, administrator, call, moments }: Parts,
) {
  const { users, invites } = service;
  // Of the six codes the first gets used and the second revoked; the other four stay as issued.
  const [used, revoked] = invites.issue(6, administratorId, 'Friends of the house');
  invites.issue(1, administratorId, 'Summer party', Date.now() - 40 * dayMs);
  if (revoked) invites.revoke(revoked.code);

  for (const [index, { name, email, feedback, status, handleNote }] of others.entries()) {
    // The account comes first, because its id opens the visit in whose name the feedback is sent.
    const { id } = users.create(name, null, [{ provider: 'email', identifier: email }]);
    if (index === 0 && used) invites.use(used.code, id);
    const visit = visitAs(service, id);
    // In the order in which the list shall have them.
    const sent = await visit.call('submitFeedback', feedback, SubmitFeedbackResponseSchema);
    visit.end();
    // NEW feedback stays as it was sent; the administrator moves only the others on.
    if (status === FeedbackStatus.NEW) continue;
    // The id is known only from the answer to submitFeedback, which is why that call names its
    // response schema.
    await administrator('adminUpdateFeedback', { id: sent.feedback?.id, status, handleNote });
  }

  // Takes milliseconds since 1970. Without a time the request carries no end at all.
  const share = async (momentId: number, expiresAt?: number) => {
    const request = {
      momentId: BigInt(momentId),
      expiresAt: expiresAt ? timestampFromMs(expiresAt) : undefined,
    };
    const { token } = await call('createShare', request, CreateShareResponseSchema);
    return token;
  };
  const valid = await share(moments.workshop);
  // No link can be made that has ended already, so this one ends at once.
  const lifeMs = 200;
  // The end is fixed before the request goes out, so the request has to arrive within these 200
  // ms.
  const expired = await share(moments.partnerMeeting, Date.now() + lifeMs);
  // The wait begins after the answer, later than the end was worked out, so the link has run out
  // when its token is returned.
  await wait(lifeMs);
  return { valid, expired };
}
