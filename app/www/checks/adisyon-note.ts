import { formatAppDate } from '../core/formats/app-date';
import { newId } from '../core/records/new-id';
import { isSet, listOf, recordOf, textOf } from '../core/records/server-record';

/** A note on a check. Deleted ones stay in the list, marked. */
export interface AdisyonNote {
  id: string;
  /** "manual", "customer_request" for what guests wrote, or another origin. */
  type: string;
  title: string;
  text: string;
  created_at: string;
  created_by?: { id?: string; name: string };
  deleted: boolean;
}

/** The notes of a check, and the text of the newest as older devices know it. */
export interface AdisyonNotes {
  note: string;
  notes: AdisyonNote[];
}

const TITLE = 'Adisyon Notu';
/** Notes of old records have no date. */
const UNDATED = new Date(0).toISOString();

export function createAdisyonNote(note: {
  text: string;
  title?: string;
  type?: string;
  createdBy?: { id?: string; name?: string } | null;
}): AdisyonNote {
  const author = readAuthor(note.createdBy);
  return {
    id: newId(),
    type: note.type || 'manual',
    title: textOf(note.title) || TITLE,
    text: note.text.trim(),
    created_at: new Date().toISOString(),
    ...(author && { created_by: author }),
    deleted: false,
  };
}

/** `note` and `notes` of a check as the server keeps them: older checks have the one text only. */
export function readAdisyonNotes(
  check: { note?: unknown; notes?: unknown } | null | undefined,
): AdisyonNotes {
  const text = textOf(check?.note);
  const notes = normalizeAdisyonNotes(check?.notes, text);
  return { note: currentNoteText(notes) || text, notes };
}

function normalizeAdisyonNotes(list: unknown, legacyText = ''): AdisyonNote[] {
  const notes = listOf(list)
    .map(normalizeAdisyonNote)
    .filter((note) => note !== null);
  const text = legacyText.trim();
  return notes.length || !text ? notes : [legacyNote(`legacy-${adisyonNoteHash(text)}`, text)];
}

function normalizeAdisyonNote(value: unknown, position: number): AdisyonNote | null {
  const record = recordOf(value);
  const text =
    typeof value === 'string' ? value.trim() : textOf(record?.['text']) || textOf(record?.['note']);
  if (!text) return null;
  const old = legacyNote(`legacy-${position}-${adisyonNoteHash(text)}`, text);
  if (!record) return old;
  const author = readAuthor(record['created_by']);
  return {
    id: textOf(record['id']) || old.id,
    type: textOf(record['type']) || old.type,
    title: textOf(record['title']) || old.title,
    text,
    created_at: textOf(record['created_at']) || old.created_at,
    ...(author && { created_by: author }),
    deleted: isSet(record['deleted']),
  };
}

/** What the server takes for a check whose notes are now these. */
export function buildAdisyonNotePatch(list: readonly AdisyonNote[]): AdisyonNotes {
  const notes = normalizeAdisyonNotes(list);
  return { note: currentNoteText(notes), notes };
}

export function deleteAdisyonNote(list: readonly AdisyonNote[], id: string): AdisyonNotes {
  return buildAdisyonNotePatch(
    list.map((note) => (note.id.trim() === id.trim() ? { ...note, deleted: true } : note)),
  );
}

export function visibleAdisyonNotes(list: readonly AdisyonNote[]): AdisyonNote[] {
  return list.filter((note) => !note.deleted && note.text.trim());
}

export function adisyonNoteAuthorLabel(note: AdisyonNote): string {
  if (note.type === 'customer_request') return note.title;
  return note.created_by?.name || (note.type === 'manual' ? '' : note.title);
}

/** The time alone for today's notes; nothing for those without a date. */
export function adisyonNoteTimeLabel(createdAt: string): string {
  const date = new Date(createdAt);
  if (!(date.getTime() > 0)) return '';
  const isToday = date.toDateString() === new Date().toDateString();
  return formatAppDate(date, isToday ? 'time' : 'dayMonthTime');
}

const currentNoteText = (notes: readonly AdisyonNote[]): string =>
  visibleAdisyonNotes(notes).at(-1)?.text ?? '';

const legacyNote = (id: string, text: string): AdisyonNote => ({
  id,
  type: 'manual',
  title: TITLE,
  text,
  created_at: UNDATED,
  deleted: false,
});

function readAuthor(value: unknown): AdisyonNote['created_by'] | null {
  const author = recordOf(value);
  const [id, name] = [textOf(author?.['id']), textOf(author?.['name'])];
  return name ? { ...(id && { id }), name } : null;
}

/** Gives a text without an id the same one on every device. */
function adisyonNoteHash(text: string): string {
  let hash = 0;
  for (let i = 0; i < text.length; i++) hash = (Math.imul(hash, 31) + text.charCodeAt(i)) | 0;
  return Math.abs(hash).toString(36);
}
