// Pages draw most texts of a section as Markdown: "rename the <title> tag" would lose its tag.
import { reflect, type ReflectMessage } from '@bufbuild/protobuf/reflect';
import { SummarizeTemplateSchema, type SummarizeTemplate } from '../../src/schema/gen/summary/v1/document_pb';
import { escaped } from './wording';

/** What is drawn as it stands: names, ids and labels. */
const plainTypes = new Set(['SourceReference', 'Speaker', 'MindmapNode', 'TableColumn', 'FlowchartEdge']);
const plainFields = new Set(['Quote.speaker', 'Quote.context', 'TimelineEvent.time_text']);
const isNameOrId = /(?:_name|_ids?)$/;

/** Changes the section itself. */
export function asMarkdown(section: SummarizeTemplate): SummarizeTemplate {
  escapeTexts(reflect(SummarizeTemplateSchema, section));
  return section;
}

function escapeTexts(message: ReflectMessage): void {
  const typeName = message.desc.name;
  if (plainTypes.has(typeName)) return;
  for (const field of message.fields) {
    if (!message.isSet(field) || plainFields.has(`${typeName}.${field.name}`) || isNameOrId.test(field.name))
      continue;
    if (field.fieldKind === 'message') escapeTexts(message.get(field));
    if (field.fieldKind === 'scalar') {
      const value = message.get(field);
      if (typeof value === 'string') message.set(field, escaped(value));
    }
    if (field.fieldKind === 'list') {
      const list = message.get(field);
      for (const [index, item] of [...list].entries())
        if (field.listKind === 'message') escapeTexts(item as ReflectMessage);
        else if (typeof item === 'string') list.set(index, escaped(item));
    }
    if (field.fieldKind === 'map') {
      const map = message.get(field);
      for (const [key, value] of map) if (typeof value === 'string') map.set(key, escaped(value));
    }
  }
}
