// Whole answers of the service beside the whole records that come of them, so that two fields that were swapped show.
import { beforeAll, expect, test, vi } from 'vitest';
import { startLanguage } from '../../core/language/i18n';
import {
  parseAdminListConferencesResponse,
  parseConference,
  parseGetConferenceResponse,
  parseGetConferenceSessionResponse,
  parseListConferenceSessionsResponse,
  parseListMyConferencesResponse,
} from './conference';
import { parseGetMomentResponse, parseListMomentsResponse } from './moment';
import { parseGetShareResponse } from './share';
import { parseGetDocumentResponse } from './summaryDocument';

// The stub has to be in place before startLanguage runs, as there may be no document where the
// tests run. The language is fixed to English because an expected record contains an English word:
// a conflict position that names nobody is given the speaker 'Speaker'.
beforeAll(async () => {
  vi.stubGlobal('document', { documentElement: {} });
  await startLanguage('en');
});

/**
 * Sent with two digits of fraction and expected back with three, so a timestamp that was passed
 * through as text, without being parsed and written anew, would fail the comparison.
 */
const time = '2026-03-01T08:05:09.12Z';
const iso = '2026-03-01T08:05:09.120Z';

/**
 * Three sources that cover the cases: a range of the transcript, a range of the text, and neither.
 * Offsets and durations are sent partly as strings and partly as numbers, since the JSON form of
 * the schema allows both for 64-bit integers.
 */
const sentSources = [
  {
    speaker: { speakerId: 's1', displayName: 'Ana' },
    text: 'said',
    transcriptRange: { segmentId: 'line', startMs: '10', durationMs: '20' },
  },
  { speaker: { speakerId: 's1' }, text: '', textRange: { startOffset: 3, length: '4' } },
  { text: 'written' },
];
/**
 * The records for `sentSources`, in the same order. The display name 'Ana' wins over the id 's1',
 * which stands in when no name was sent; without a speaker or a range the key is missing. Whether
 * sent as '20' or 3, positions come out as numbers.
 */
const sources = [
  {
    speaker: 'Ana',
    text: 'said',
    locator: { kind: 'transcript', segment_id: 'line', start_ms: 10, duration_ms: 20 },
  },
  { speaker: 's1', text: '', locator: { kind: 'text', start_offset: 3, length: 4 } },
  { text: 'written' },
];

/** Of each kind one section with everything and, where it may be, one that is bare. `own` begins the ids that nobody sent. */
const sections: [kind: string, sent: object, record: (own: string) => object][] = [
  [
    'todo',
    {
      todoTemplate: {
        tasks: [
          {
            taskId: 'id',
            title: 'title',
            content: 'content',
            assigneeDisplayName: 'assignee',
            assigneeUserId: 'user',
            status: 'TASK_STATUS_COMPLETED',
            dueAt: time,
            externalTask: { provider: 'provider', uri: 'uri', externalTaskId: 'external' },
            sources: sentSources,
            needsReview: true,
          },
          { title: 'bare', status: 'TASK_STATUS_NEW_ONE', externalTask: { provider: 'provider' } },
        ],
      },
    },
    (own) => ({
      tasks: [
        {
          id: 'id',
          title: 'title',
          content: 'content',
          assignee: 'assignee',
          status: 'completed',
          due_at: iso,
          external_task: { provider: 'provider', uri: 'uri' },
          sources,
          needs_review: true,
        },
        {
          id: `${own}-task-1`,
          title: 'bare',
          content: 'bare',
          status: 'pending',
          sources: [],
          needs_review: false,
        },
      ],
    }),
  ],
  [
    'full_content',
    {
      fullContentTemplate: {
        fullContent: 'content',
        sections: [
          {
            title: 'title',
            items: [
              {
                text: 'text',
                type: 'CONTENT_ITEM_TYPE_RISK',
                assigneeHint: 'assignee',
                sources: sentSources,
              },
              { type: 99 },
            ],
          },
        ],
      },
    },
    () => ({
      content: 'content',
      groups: [
        {
          title: 'title',
          items: [
            { text: 'text', kind: 'risk', assignee_hint: 'assignee', sources },
            { text: '', kind: 'normal', sources: [] },
          ],
        },
      ],
    }),
  ],
  [
    'topics',
    { topicsTemplate: { topics: [{ title: 'title', summary: 'summary', sources: sentSources }] } },
    () => ({ topics: [{ title: 'title', summary: 'summary', sources }] }),
  ],
  [
    'chapters',
    {
      chaptersTemplate: {
        chapters: [{ title: 'title', summary: 'summary', keyPoints: ['a', 'b'], sources: sentSources }],
      },
    },
    () => ({ chapters: [{ title: 'title', summary: 'summary', key_points: ['a', 'b'], sources }] }),
  ],
  [
    'timeline',
    {
      timelineTemplate: {
        events: [
          { title: 'title', content: 'content', timeText: 'noon', sources: sentSources },
          { title: 'dated', occurredAt: time },
          {},
        ],
      },
    },
    () => ({
      events: [
        { title: 'title', content: 'content', time: 'noon', time_is_text: true, sources },
        { title: 'dated', content: '', time: iso, time_is_text: false, sources: [] },
        { title: '', content: '', time_is_text: false, sources: [] },
      ],
    }),
  ],
  [
    'flowchart',
    {
      flowchartTemplate: {
        nodes: [
          {
            id: 'id',
            title: 'title',
            content: 'content',
            type: 'FLOWCHART_NODE_TYPE_DECISION',
            sources: sentSources,
          },
          {},
        ],
        edges: [{ fromNodeId: 'id', toNodeId: 'nowhere', label: 'label' }, {}],
      },
    },
    (own) => ({
      nodes: [
        { id: 'id', title: 'title', content: 'content', type: 'decision', sources },
        { id: `${own}-node-1`, title: '', type: 'step', sources: [] },
      ],
      edges: [
        { from: 'id', to: 'nowhere', label: 'label' },
        { from: '', to: '' },
      ],
    }),
  ],
  [
    'decisions',
    {
      decisionsTemplate: {
        decisions: [
          {
            title: 'title',
            content: 'content',
            reason: 'reason',
            ownerDisplayName: 'owner',
            ownerUserId: 'user',
            sources: sentSources,
          },
          {},
        ],
      },
    },
    () => ({
      decisions: [
        { title: 'title', content: 'content', reason: 'reason', owner: 'owner', sources },
        { title: '', content: '', sources: [] },
      ],
    }),
  ],
  [
    'quotes',
    {
      quotesTemplate: {
        quotes: [{ content: 'content', speaker: 'speaker', context: 'context', source: sentSources[0] }, {}],
      },
    },
    () => ({
      quotes: [
        { content: 'content', speaker: 'speaker', context: 'context', source: sources[0] },
        { content: '' },
      ],
    }),
  ],
  [
    'mindmap',
    {
      mindmapTemplate: {
        root: {
          title: 'root',
          content: 'content',
          children: [{ title: 'branch', children: [{ title: 'leaf' }] }],
        },
      },
    },
    () => ({
      root: {
        title: 'root',
        content: 'content',
        children: [{ title: 'branch', children: [{ title: 'leaf', children: [] }] }],
      },
    }),
  ],
  ['mindmap', { mindmapTemplate: {} }, () => ({})],
  [
    'speakers',
    {
      speakersTemplate: {
        speakers: [
          { speaker: { speakerId: 'name' }, summary: 'summary', keyPoints: ['point'], sources: sentSources },
        ],
      },
    },
    () => ({ speakers: [{ name: 'name', summary: 'summary', key_points: ['point'], sources }] }),
  ],
  [
    'questions',
    {
      questionsTemplate: {
        questions: [
          { question: 'question', answered: { answer: 'answer' }, sources: sentSources },
          { question: 'open', open: {} },
          {},
        ],
      },
    },
    () => ({
      questions: [
        { question: 'question', answer: 'answer', sources },
        { question: 'open', sources: [] },
        { question: '', sources: [] },
      ],
    }),
  ],
  [
    'knowledge_points',
    {
      needsReview: true,
      knowledgePointsTemplate: {
        knowledgePoints: [
          {
            knowledgePointId: 'id',
            title: 'title',
            definition: 'definition',
            explanation: 'explanation',
            sources: sentSources,
          },
          {},
        ],
      },
    },
    (own) => ({
      needs_review: true,
      points: [
        {
          id: 'id',
          title: 'title',
          definition: 'definition',
          explanation: 'explanation',
          sources,
          needs_review: true,
        },
        { id: `${own}-point-1`, title: '', definition: '', sources: [], needs_review: true },
      ],
    }),
  ],
  [
    'examples',
    {
      examplesTemplate: {
        examples: [
          {
            exampleId: 'id',
            title: 'title',
            context: 'context',
            explanationSteps: ['step'],
            takeaway: 'takeaway',
            sources: sentSources,
            needsReview: true,
          },
          {},
        ],
      },
    },
    (own) => ({
      examples: [
        {
          id: 'id',
          title: 'title',
          context: 'context',
          steps: ['step'],
          takeaway: 'takeaway',
          sources,
          needs_review: true,
        },
        { id: `${own}-example-1`, title: '', context: '', steps: [], sources: [], needs_review: false },
      ],
    }),
  ],
  [
    'practice',
    {
      practiceTemplate: {
        items: [
          {
            practiceItemId: 'id',
            question: 'question',
            type: 'PRACTICE_ITEM_TYPE_TRUE_FALSE',
            difficulty: 'PRACTICE_DIFFICULTY_ADVANCED',
            options: [{ optionId: 'option', content: 'content' }],
            choiceAnswer: { correctOptionIds: ['option'] },
            explanation: 'explanation',
            sources: sentSources,
          },
          { difficulty: 9, textAnswer: {} },
          {},
        ],
      },
    },
    (own) => {
      // What the two incomplete items have in common: an unset type becomes 'short_answer', and
      // the difficulty is missing both where it was sent as the unlisted 9 and where it wasn't
      // sent.
      const bare = { question: '', type: 'short_answer', options: [], sources: [], needs_review: false };
      // The three items tell three kinds of answer apart. An empty textAnswer is still an answer,
      // of the kind 'text' with the text '', whereas an item with no answer field gets the kind
      // 'none'. The second and third items sent no id, so theirs end in their positions, 1 and 2.
      return {
        items: [
          {
            id: 'id',
            question: 'question',
            type: 'true_false',
            difficulty: 'advanced',
            options: [{ id: 'option', content: 'content' }],
            answer: { kind: 'choice', correct_ids: ['option'] },
            explanation: 'explanation',
            sources,
            needs_review: false,
          },
          { ...bare, id: `${own}-item-1`, answer: { kind: 'text', text: '' } },
          { ...bare, id: `${own}-item-2`, answer: { kind: 'none' } },
        ],
      };
    },
  ],
  [
    'meeting_overview',
    {
      needsReview: true,
      meetingOverviewTemplate: {
        objective: 'objective',
        startedAt: time,
        durationMs: '900',
        sources: sentSources,
        participants: [
          {
            participantId: 'id',
            userId: 'user',
            displayName: 'name',
            role: 'MEETING_PARTICIPANT_ROLE_HOST',
            attendanceStatus: 'MEETING_ATTENDANCE_STATUS_PARTIAL',
            sources: sentSources,
          },
          {},
        ],
      },
    },
    (own) => ({
      needs_review: true,
      objective: 'objective',
      started_at: iso,
      duration_ms: 900,
      participants: [
        { id: 'id', name: 'name', role: 'host', attendance: 'partial', needs_review: true },
        {
          id: `${own}-participant-1`,
          name: '',
          role: 'unknown',
          attendance: 'unknown',
          needs_review: true,
        },
      ],
    }),
  ],
  [
    'meeting_overview',
    { meetingOverviewTemplate: { durationMs: '0' } },
    () => ({ objective: '', participants: [] }),
  ],
  [
    'risks_issues',
    {
      risksIssuesTemplate: {
        items: [
          {
            riskIssueId: 'id',
            title: 'title',
            description: 'description',
            impact: 'impact',
            mitigation: 'mitigation',
            type: 'RISK_ISSUE_TYPE_BLOCKER',
            severity: 'RISK_ISSUE_SEVERITY_CRITICAL',
            status: 'RISK_ISSUE_STATUS_ACCEPTED',
            ownerDisplayName: 'owner',
            dueAt: time,
            sources: sentSources,
          },
          {},
        ],
      },
    },
    (own) => ({
      items: [
        {
          id: 'id',
          title: 'title',
          description: 'description',
          impact: 'impact',
          mitigation: 'mitigation',
          type: 'blocker',
          severity: 'critical',
          status: 'accepted',
          owner: 'owner',
          due_at: iso,
          sources,
          needs_review: false,
        },
        {
          id: `${own}-risk-1`,
          title: '',
          description: '',
          type: 'risk',
          severity: 'unknown',
          status: 'unknown',
          sources: [],
          needs_review: false,
        },
      ],
    }),
  ],
  [
    'conflicts',
    {
      conflictsTemplate: {
        conflicts: [
          {
            conflictId: 'id',
            title: 'title',
            description: 'description',
            resolution: 'resolution',
            type: 'CONFLICT_TYPE_FACT',
            status: 'CONFLICT_STATUS_DEFERRED',
            positions: [
              {
                speaker: { displayName: 'Ana' },
                position: 'position',
                rationale: 'rationale',
                sources: sentSources,
              },
              { position: 'somebody' },
            ],
            sources: sentSources,
          },
          {},
        ],
      },
    },
    (own) => ({
      conflicts: [
        {
          id: 'id',
          title: 'title',
          description: 'description',
          resolution: 'resolution',
          type: 'fact',
          status: 'deferred',
          positions: [
            { speaker: 'Ana', position: 'position', rationale: 'rationale' },
            { speaker: 'Speaker', position: 'somebody' },
          ],
          sources,
          needs_review: false,
        },
        {
          id: `${own}-conflict-1`,
          title: '',
          description: '',
          type: 'viewpoint',
          status: 'open',
          positions: [],
          sources: [],
          needs_review: false,
        },
      ],
    }),
  ],
  [
    'knowledge_graph',
    {
      knowledgeGraphTemplate: {
        nodes: [
          {
            nodeId: 'id',
            label: 'label',
            type: 'KNOWLEDGE_GRAPH_NODE_TYPE_PERSON',
            description: 'description',
            sources: sentSources,
          },
          { nodeId: 'other' },
        ],
        edges: [
          { fromNodeId: 'id', toNodeId: 'other', label: 'edge', sources: sentSources },
          { fromNodeId: 'nowhere', toNodeId: 'id' },
        ],
      },
    },
    () => ({
      nodes: [
        { id: 'id', label: 'label', type: 'person', description: 'description', sources },
        { id: 'other', label: '', type: 'topic', sources: [] },
      ],
      edges: [{ from: 'id', to: 'other', label: 'edge', sources }],
    }),
  ],
  [
    'table',
    {
      tableTemplate: {
        columns: [{ columnId: 'column', title: 'title' }],
        rows: [{ rowId: 'row', cells: { column: 'cell' } }, { cells: {} }],
      },
    },
    (own) => ({
      columns: [{ id: 'column', title: 'title' }],
      rows: [
        { id: 'row', cells: { column: 'cell' } },
        { id: `${own}-row-1`, cells: {} },
      ],
    }),
  ],
];

// Each tuple is one test, and a kind may occur twice, as 'mindmap' does with and without a root.
// The pairs also fix differences between kinds: a knowledge graph drops an edge whose end isn't
// among its nodes, while a flowchart keeps an edge to 'nowhere'. A task without content repeats
// its title, 'bare', and an external task without a uri is left out.
test.each(sections)('a section of the kind %s', (kind, sent, record) => {
  // Fields that sections share, whatever their kind. The revision is sent but expected nowhere in
  // the record, so the strict comparison also proves that it is dropped.
  const about = {
    title: 'heading',
    origin: 'TEMPLATE_ORIGIN_USER_EDITED',
    lastEditedAt: time,
    revision: '4',
  };
  for (const templateId of ['own', '']) {
    // `sent` is spread last, so that a case can add fields to the section itself, as the knowledge
    // points do with needsReview.
    const document = { templates: [{ templateId, ...about, ...sent }] };
    // The expected needs_review is false unless `record` overrides it, which works because its
    // result is spread last. Where the section is marked, the mark is also expected on elements
    // that didn't send one: both knowledge points and both meeting participants come out with
    // needs_review true.
    const parsed = parseGetDocumentResponse({ document });
    // Table cells have no prototype, which strict equality would mind.
    expect(structuredClone(parsed.sections)).toStrictEqual([
      {
        id: templateId || `${kind}-0`,
        kind,
        title: 'heading',
        needs_review: false,
        origin: 'user_edited',
        last_edited_at: iso,
        ...record(templateId || 'tpl-0'),
      },
    ]);
  }
});

// Two templates yield no section: one whose content is a field that the schema doesn't know, and
// one with no content at all. Neither may make the document fail, so that a kind added by a later
// service costs a section and not the page.
test('a document, from which sections of an unknown kind are missing', () => {
  // The update time is sent although the record has no place for it; the revision goes as a
  // string, the way 64-bit integers are written in this JSON.
  const document = {
    documentId: 'id',
    title: 'title',
    revision: '3',
    generatedAt: time,
    updatedAt: time,
    templates: [{ newTemplate: {} }, {}],
  };
  // toStrictEqual, unlike toEqual, tells a key that holds undefined from a key that is missing. It
  // is what makes these tests notice an optional field that was set to undefined where it should
  // have been left out.
  expect(parseGetDocumentResponse({ document })).toStrictEqual({
    document_id: 'id',
    title: 'title',
    revision: 3,
    generated_at: iso,
    sections: [],
  });
});

/**
 * Most texts equal the names of their fields, so a wrong assignment can be read off the failure.
 * Start and end differ for the same reason. The creation time has no counterpart in the record and
 * must disappear.
 */
const sentConference = {
  conferenceId: '5',
  slug: 'slug',
  name: 'name',
  description: 'description',
  coverImageUrl: 'cover',
  websiteUrl: 'website',
  location: 'location',
  timeZone: 'Europe/Berlin',
  startsOn: time,
  endsOn: '2026-03-02T00:00:00Z',
  status: 'CONFERENCE_STATUS_PUBLISHED',
  organizerDisplayName: 'organizer',
  sessionCount: 3,
  etag: 'etag',
  createdAt: time,
};
/**
 * Reused below wherever `sentConference` is parsed: alone, in lists, with sessions and inside the
 * admin envelope. A new field of the conference record therefore needs to be added here and above,
 * once each.
 */
const conference = {
  conference_id: 5,
  slug: 'slug',
  name: 'name',
  description: 'description',
  cover_image_url: 'cover',
  website_url: 'website',
  location: 'location',
  time_zone: 'Europe/Berlin',
  starts_on: iso,
  ends_on: '2026-03-02T00:00:00.000Z',
  status: 'published',
  organizer_display_name: 'organizer',
  session_count: 3,
  etag: 'etag',
};
/**
 * The time zone differs from the one of the conference, Paris against Berlin, so a session that
 * took over the conference's zone would be noticed. The second speaker has nothing but a name.
 */
const sentSession = {
  sessionId: '9',
  conferenceId: '5',
  title: 'title',
  description: 'description',
  track: 'track',
  room: 'room',
  speakers: [
    { name: 'name', affiliation: 'affiliation', title: 'Dr', speakerId: 'speaker' },
    { name: 'bare' },
  ],
  startsAt: time,
  endsAt: '2026-03-01T09:00:00Z',
  timeZone: 'Europe/Paris',
  status: 'CONFERENCE_SESSION_STATUS_ENDED',
  published: true,
  live: true,
  hasMinutes: true,
  etag: 'etag',
};
/**
 * The three flags are true here and false in the bare session further down, so a flag that was
 * fixed to either value fails one of the two. The second speaker keeps a single key, as empty
 * details are left out.
 */
const session = {
  session_id: 9,
  conference_id: 5,
  title: 'title',
  description: 'description',
  track: 'track',
  room: 'room',
  speakers: [
    { name: 'name', affiliation: 'affiliation', title: 'Dr', speaker_id: 'speaker' },
    { name: 'bare' },
  ],
  starts_at: iso,
  ends_at: '2026-03-01T09:00:00.000Z',
  time_zone: 'Europe/Paris',
  status: 'ended',
  published: true,
  live: true,
  has_minutes: true,
  etag: 'etag',
};

test('conferences, full and bare, alone and in every list', () => {
  // The bare record at the end of this group shows the defaults; this one shows that no field is
  // lost when everything is sent.
  expect(parseConference(sentConference)).toStrictEqual(conference);
  // A slug is the least that a conference needs. The result shows which fields fall back to '' or
  // 0 and stay, and which vanish: both days, the place, the two addresses and the organizer's
  // name. A status that wasn't sent reads as 'draft'.
  expect(parseConference({ slug: 'slug' })).toStrictEqual({
    conference_id: 0,
    slug: 'slug',
    name: '',
    description: '',
    time_zone: '',
    status: 'draft',
    session_count: 0,
    etag: '',
  });
  // Used at two depths: inside the page of sessions for a conference with its sessions, and at the
  // top level for a list of conferences.
  const pageInfo = { nextPageToken: 'next' };
  // What becomes of a session that was sent with its start alone, the one field it can't do
  // without. The end, track, room, time zone have no key, and the status falls back to
  // 'scheduled'.
  const bareSession = {
    session_id: 0,
    conference_id: 0,
    title: '',
    description: '',
    speakers: [],
    starts_at: iso,
    status: 'scheduled',
    published: false,
    live: false,
    has_minutes: false,
    etag: '',
  };
  // A full and a bare session in one page, so the order of the list is checked too. The token
  // comes from the inner page and is named sessions_next_page_token here, since the conference
  // itself isn't paged.
  expect(
    parseGetConferenceResponse({
      conference: sentConference,
      sessions: { sessions: [sentSession, { startsAt: time }], pageInfo },
    }),
  ).toStrictEqual({ conference, sessions: [session, bareSession], sessions_next_page_token: 'next' });
  // Without a page of sessions the conference is still returned, with an empty list and an empty
  // token.
  expect(parseGetConferenceResponse({ conference: sentConference })).toStrictEqual({
    conference,
    sessions: [],
    sessions_next_page_token: '',
  });
  // Here the page info is read from the top level of the answer, beside the conferences.
  expect(parseListMyConferencesResponse({ conferences: [sentConference], pageInfo })).toStrictEqual({
    items: [conference],
    next_page_token: 'next',
  });
  // The doubled `sessions` is intended: the outer one is the page, the inner one its list. This
  // page has no page info, which must give '' and not undefined.
  expect(parseListConferenceSessionsResponse({ sessions: { sessions: [sentSession] } })).toStrictEqual({
    items: [session],
    next_page_token: '',
  });
  // One contact detail is filled and the other empty, to show that the empty phone is left out
  // while the email stays.
  const organised = {
    conference: sentConference,
    organizerUserId: '4',
    organizerEmail: 'email',
    organizerPhone: '',
  };
  // The conference stays nested within the organizer's data, and the user id turns from '4' into
  // the number 4.
  expect(parseAdminListConferencesResponse({ conferences: [organised] })).toStrictEqual({
    items: [{ conference, organizer_user_id: 4, organizer_email: 'email' }],
    next_page_token: '',
  });
});

test('a conference session with its minutes, its transcript and who is who', () => {
  // Values that are easily lost are placed on purpose: a duration of '0', a confidence of 0, and a
  // warning that has a message but no code. The second segment and the second binding are nearly
  // empty, to bring out the defaults.
  const detail = {
    session: sentSession,
    document: { documentId: 'document', templates: [] },
    transcript: {
      runId: 'run',
      revision: 1,
      etag: 'etag',
      userEdited: true,
      segments: [
        {
          segmentId: 'line',
          text: 'text',
          speaker: { speakerId: 'speaker', subject: 'SPEAKER_SUBJECT_SELF' },
          startMs: '3',
          origin: 'TRANSCRIPT_SEGMENT_ORIGIN_USER_ADDED',
          lastEditedAt: time,
        },
        { durationMs: '0' },
      ],
    },
    warnings: [{ code: 'first' }, { message: 'message' }, { code: 'second' }],
    speakerBindings: [
      {
        transcriptSpeakerId: 'heard',
        speakerId: 'announced',
        origin: 'CONFERENCE_SPEAKER_BINDING_ORIGIN_VOICEPRINT',
        confidence: 0,
      },
      {},
    ],
  };
  // Zero and absent must stay apart. The first segment sent no duration and has no such key, the
  // second sent '0' and keeps 0; likewise the first binding keeps its confidence of 0 and the
  // second has none. A missing start, in contrast, becomes 0, a missing origin 'generated' or
  // 'manual', and the warning without a code is gone.
  expect(parseGetConferenceSessionResponse({ conference: sentConference, detail })).toStrictEqual({
    conference,
    session,
    summary_document: { document_id: 'document', revision: 0, sections: [] },
    transcript: {
      run_id: 'run',
      revision: 1,
      etag: 'etag',
      user_edited: true,
      segments: [
        {
          segment_id: 'line',
          text: 'text',
          speaker_id: 'speaker',
          speaker_subject: 'self',
          start_ms: 3,
          origin: 'user_added',
          last_edited_at: iso,
        },
        { segment_id: '', text: '', start_ms: 0, duration_ms: 0, origin: 'generated' },
      ],
    },
    warnings: ['first', 'second'],
    speaker_bindings: [
      { transcript_speaker_id: 'heard', speaker_id: 'announced', origin: 'voiceprint', confidence: 0 },
      { transcript_speaker_id: '', speaker_id: '', origin: 'manual' },
    ],
  });
});

/**
 * A moment with just its id and its two times, which differ so that a mix-up of created and
 * updated would fail.
 */
const sentMoment = { id: '7', createdAt: time, updatedAt: '2026-03-02T00:00:00Z' };
/**
 * The record of the bare moment, which the expectations below spread and override. Type and status
 * weren't sent and read as 'note' and 'uploaded'; the optional fields, such as the summary, have
 * no key.
 */
const moment = {
  id: 7,
  title: '',
  type: 'note',
  status: 'uploaded',
  transcript_revision: 0,
  transcript_user_edited: false,
  created_at: iso,
  updated_at: '2026-03-02T00:00:00.000Z',
};

test('moments, full and bare', () => {
  // Everything a moment can carry in these tests, on top of the bare one. The transcript revision
  // is sent as the string '2' and expected as a number.
  const full = {
    ...sentMoment,
    title: 'title',
    type: 'MOMENT_TYPE_FEED',
    status: 'MOMENT_STATUS_FAILED',
    durationSec: 3,
    occurredAt: time,
    summary: 'summary',
    summaryRunId: 'run',
    processingError: { code: 'code', message: 'message', retryable: true, traceId: 'trace' },
    transcriptRevision: '2',
    transcriptUserEdited: true,
  };
  // The third moment has a processing error with a code and no message. It is expected to equal
  // the bare moment, so such an incomplete error is dropped and the moment itself survives.
  const moments = [sentMoment, full, { ...sentMoment, processingError: { code: 'code' } }];
  // The answer says nothing of further pages or of a total. has_more is then false, and the total
  // is 3, the number of moments that were sent.
  expect(parseListMomentsResponse({ moments })).toStrictEqual({
    moments: [
      moment,
      {
        ...moment,
        title: 'title',
        type: 'feed',
        status: 'failed',
        duration_sec: 3,
        occurred_at: iso,
        summary: 'summary',
        summary_run_id: 'run',
        processing_error: { code: 'code', message: 'message', retryable: true, trace_id: 'trace' },
        transcript_revision: 2,
        transcript_user_edited: true,
      },
      moment,
    ],
    has_more: false,
    total: 3,
  });
});

test('a moment with its sources, its recording and its words', () => {
  // The content types carry capitals and parameters, so a plain comparison with 'text/markdown' or
  // 'application/json' wouldn't match them. The inline transcript is base64 of a text with a space
  // at either end. The second source has zeros for its asset and size, once as a number and once
  // as a string.
  const answer = {
    detail: {
      moment: sentMoment,
      sources: [
        {
          type: 'SOURCE_TYPE_PDF',
          text: 'text',
          uri: 'uri',
          mimeType: 'mime',
          sizeBytes: '5',
          assetId: '6',
          thumbnailUri: 'thumbnail',
          createdAt: time,
        },
        { assetId: 0, sizeBytes: '0' },
      ],
    },
    transcript: { contentType: 'Text/Markdown; charset=x', inlineContent: btoa(' words ') },
    liveSummary: { downloadUrl: 'download', contentType: 'application/json; a' },
    recording: {
      asset: {
        id: '3',
        uri: 'uri',
        filename: 'filename',
        mimeType: 'mime',
        durationSec: 3,
        sourceType: 'SOURCE_TYPE_AUDIO',
      },
      downloadUrl: 'download',
      expiresAt: time,
    },
    warnings: [{ code: 'code', message: 'message', metadata: { a: 'b' } }],
  };
  // The transcript is decoded and trimmed to 'words', and it appears twice, in the detail and
  // beside it. The live summary came as a download, so its Markdown is null, and its JSON type
  // shows as transcript_json. Zeros of a source are left out, but a recording without a size gets
  // size_bytes 0. The metadata of the warning is dropped.
  expect(parseGetMomentResponse(answer)).toStrictEqual({
    detail: {
      moment,
      sources: [
        {
          type: 'pdf',
          text: 'text',
          uri: 'uri',
          mime_type: 'mime',
          size_bytes: 5,
          asset_id: 6,
          thumbnail_uri: 'thumbnail',
          created_at: iso,
        },
        { type: 'file' },
      ],
      summary_document: null,
      transcript_text: 'words',
      editable_transcript: null,
      live_summary_markdown: null,
      recording: {
        asset: {
          id: 3,
          uri: 'uri',
          filename: 'filename',
          mime_type: 'mime',
          size_bytes: 0,
          duration_sec: 3,
          source_type: 'audio',
        },
        download_url: 'download',
        expires_at: iso,
      },
      warnings: [{ code: 'code', message: 'message' }],
    },
    transcript: { text: 'words' },
    liveSummary: { download_url: 'download', transcript_json: true },
  });
  // A shared moment has a smaller record than one's own: status, times and transcript fields are
  // not in it, even as defaults. An answer that names no channel reads as 'link', and a source
  // without a type as 'file'.
  expect(parseGetShareResponse({ moment: { id: '1', sources: [{}] } })).toStrictEqual({
    channel: 'link',
    moment: { id: 1, title: '', type: 'note', sources: [{ type: 'file' }] },
    summary_document: null,
  });
});
