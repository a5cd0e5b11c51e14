/*
 * Draws the text of one suggestion: its title, a note on merging, other names, a description and a
 * list of short facts. `SuggestionFacts` works out the description and the facts from the record
 * before it draws, and leaves out whatever turns out empty. People and merges get small components
 * of their own, because their sentences depend on which details are known. Nothing here keeps
 * state, so the same record and props give the same text in the current language.
 */
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import type { RelationSuggestion, SuggestionRecord } from '../../api/records/suggestion';
import { routes } from '../../core/routes';
import { formatClock, formatMonthDay, formatMonthDayTime } from '../../core/time/format';
import { suggestionTitle } from './suggestionTexts';

interface SuggestionFactsProps {
  item: SuggestionRecord;
  /**
   * Leaves out the other names, the description and the link to the summary, and adds a fact that
   * says what accepting creates.
   */
  compact: boolean;
  /** Of what it would be merged into. */
  targetName: string | undefined;
  /**
   * Put on the title, so that the checkbox and buttons of the row around it can refer to it. It
   * has to be unique on the page.
   */
  titleId: string;
}

/** What is proposed, what accepting it does, and what speaks for it. */
export function SuggestionFacts({ item, compact, targetName, titleId }: SuggestionFactsProps) {
  const { t } = useTranslation();
  const description = descriptionOf(item);
  const aliases = item.relation?.aliases ?? [];
  const facts = useFacts(item, compact);
  // The short form stands beside what it comes from.
  const isFromMinutes = !compact && item.producers.includes('summary');
  // Decides whether the summary is a link or plain text: without such evidence there is no id to
  // link to.
  const moment = item.evidence.find(({ source }) => source === 'parlevo_moment');
  const isMerge = item.action === 'merge_into_resource';
  return (
    <>
      <p id={titleId} className="pv-suggestion__title">
        {item.relation ? (
          <DetectedPerson item={item} person={item.relation} />
        ) : (
          <strong>{suggestionTitle(item)}</strong>
        )}
      </p>
      {isMerge && <MergeNote item={item} targetName={targetName} />}
      {!compact && aliases.length > 0 && (
        <p className="pv-suggestion__note pv-truncate">
          {t('suggestions.aliases', { names: aliases.join(', ') })}
        </p>
      )}
      {!compact && description && <p className="pv-suggestion__description">{description}</p>}
      {(facts.length > 0 || isFromMinutes) && (
        <ul className="pv-suggestion__facts">
          {facts.map((fact) => (
            <li key={fact}>{fact}</li>
          ))}
          {isFromMinutes && (
            <li>
              {moment ? (
                <Link className="pv-text-action" to={routes.moment(moment.external_id)}>
                  {t('suggestions.producer.summary')}
                </Link>
              ) : (
                t('suggestions.producer.summary')
              )}
            </li>
          )}
        </ul>
      )}
    </>
  );
}

function DetectedPerson({ item, person }: { item: SuggestionRecord; person: RelationSuggestion }) {
  const { t } = useTranslation();
  // Just the first role counts, and it is undefined when the list is empty.
  const [role] = person.roles;
  // These two types say nothing worth reading in a sentence. A role of type 'other' with the
  // custom type 'Coach' still gives 'Coach', as written. Without a custom type it gives an empty
  // name, and the suffix for an unknown role is used.
  const isNamed = role && role.type !== 'other' && role.type !== 'unspecified';
  // In the midst of a sentence.
  const roleName =
    role?.custom_type || (isNamed ? t(`labels.relationType.${role.type}`).toLocaleLowerCase() : '');
  return (
    <>
      {t('suggestions.detectedPrefix')}
      <strong>{suggestionTitle(item)}</strong>
      {roleName
        ? t('suggestions.detectedSuffix', { role: roleName })
        : t('suggestions.detectedSuffixUnknownRole')}
    </>
  );
}

function MergeNote({ item, targetName }: { item: SuggestionRecord; targetName: string | undefined }) {
  const { t } = useTranslation();
  const reason = item.resolution_reason ?? 'unknown';
  // The name from the caller goes first, then the one in the voiceprint. When neither is known,
  // the note gives the reason in a sentence that needs no name.
  const name = targetName ?? item.voiceprint?.merge_target_display_name;
  return (
    <p className="pv-suggestion__note">
      {name
        ? t('suggestions.mergeInto', { name, reason: t(`suggestions.mergeReasonShort.${reason}`) })
        : t(`suggestions.mergeReason.${reason}`)}
    </p>
  );
}

/**
 * Takes the first text that is neither empty nor the same as the title, so that nothing is shown
 * twice. A to-do whose content is its title gets no description, unless a later entry has one.
 */
function descriptionOf(item: SuggestionRecord): string | undefined {
  const { relation, todo, goal, schedule_event, relation_edge, voiceprint } = item;
  return [
    relation?.description,
    todo?.content,
    goal?.description,
    schedule_event?.notes,
    relation_edge?.description,
    voiceprint?.occurrences[0]?.sample_text,
  ].find((text) => text && text !== suggestionTitle(item));
}

/**
 * Calls a hook, so it has to run on every render, before any early return. The order of the array
 * is the order on the screen.
 */
function useFacts(item: SuggestionRecord, compact: boolean): string[] {
  const { t } = useTranslation();
  const { mention_count, todo, schedule_event, voiceprint } = item;
  // The speaking time is that of the first occurrence, not a sum. 61,600 ms is rounded to 62
  // seconds before it is formatted.
  const occurrence = voiceprint?.occurrences[0];
  const facts = [
    compact && item.action !== 'merge_into_resource' && t(`suggestions.createAction.${item.kind}`),
    schedule_event?.start_at && formatMonthDayTime(new Date(schedule_event.start_at)),
    schedule_event?.location,
    todo?.due_at && t('todos.due', { date: formatMonthDay(new Date(todo.due_at)) }),
    todo?.assignee_display_name && t('suggestions.assignee', { name: todo.assignee_display_name }),
    occurrence &&
      t('suggestions.voiceprint.speaking', { time: formatClock(Math.round(occurrence.speaking_ms / 1000)) }),
    // That one record speaks for it goes without saying.
    mention_count > 1 && t('suggestions.mentions', { n: mention_count }),
  ];
  // A condition that fails leaves false, undefined or an empty string in its place. Those go here,
  // which is what makes the cast true.
  return facts.filter((fact) => typeof fact === 'string' && fact !== '') as string[];
}
