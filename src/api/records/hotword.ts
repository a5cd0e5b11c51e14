/** A name or term that the transcription is to recognise. */
export interface HotwordRecord {
  hotword_id: string;
  phrase: string;
  etag: string;
  created_at?: string;
  updated_at?: string;
  /** The person in the user's relations whose name it is. */
  linked_relation_id?: string;
}
