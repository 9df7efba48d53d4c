/** A chat message as notifications carry it. */
export interface ChatMessage {
  _id: string;
  chat?: { _id?: string; name?: string; type: 'direct' | 'group' };
  from?: { _id?: string; name?: string };
  /** "event" for what happened in the chat; else what is attached. */
  type?: string;
  textContent?: string;
  attachments?: unknown[];
}
