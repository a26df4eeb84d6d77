/*
 * Tells the assistant how to find, discuss and create videos, brand kits, 3D prototypes and
 * templates. Each topic recognizes its requests by a pattern and turns stored items into entries
 * for the assistant. A discussion takes two turns: the first shows what is known about an item and
 * asks questions, the second appends the user's reply to the notes. Items are read and written
 * through the table of the design studio, so both work with the same data.
 */
import { newBrandKit } from '../../../src/creatives/document/brand.ts'
import { newCadDocument } from '../../../src/creatives/print3d/prototype.ts'
import { toTextOrEmpty } from '../../../src/lib/read.ts'
import type { Answer, Turn } from '../../assistant/answer.ts'
import { createResourceChangedEvent, createOpenPanelEvent } from '../../assistant/events.ts'
import type { Entry, Topic } from '../../assistant/topics.ts'
import type { World } from '../../world/world.ts'
import companyTemplates from '../companies/companyTemplates.ts'
import items, { type StoredItem } from './items.ts'
import { createVideoBriefAndAnswer } from './videos.skills.ts'

type Kind = StoredItem['kind']

const getCreativeItemsOfKind = (world: World, kind: Kind) =>
  world
    .use(items)
    .all()
    .filter((item) => item.kind === kind)

/**
 * The kind is fixed when the topics are defined, and the world is passed in later, for each call.
 * The notes serve as the text only if there is no brief.
 */
const createEntriesGetter =
  (kind: Kind) =>
  (world: World): Entry[] =>
    getCreativeItemsOfKind(world, kind).map(({ id, name, updated_at, data }) => ({
      id,
      title: name,
      changed: updated_at,
      text: toTextOrEmpty(data['brief']) || toTextOrEmpty(data['notes']),
    }))

/**
 * Describes a saved item and asks questions about it. The user's answer is added to the item's
 * notes.
 */
const startItemDiscussion = (turn: Turn, entry: Entry, questions: string): Answer => {
  const { id } = entry
  const { name, data } = turn.world.use(items).get(id)
  // The entry's text is often the same as the notes, namely if an item has no brief. The `Set`
  // below shows such a text only once.
  const descriptions = [entry.text, data['script'], data['notes']]
    .map(toTextOrEmpty)
    .filter(Boolean)
  return {
    steps: ['Reading your notes…'],
    text: `**${name}**\n\n${[...new Set(descriptions)].join('\n\n') || 'It doesn’t have any notes yet.'}\n\n${questions} I’ll add your answers to its notes.`,
    events: [createOpenPanelEvent(turn, 'creatives')],
    next: {
      reply({ world }, words) {
        const table = world.use(items)
        // Reads the item again, because it may have changed between the question and the reply.
        // Using `data` from the first turn would undo such changes.
        const now = table.get(id).data
        // `data` is replaced as a whole, so the other fields have to be copied along. The reply
        // goes on a new line after the old notes. Without old notes, `filter` drops the empty
        // text, so the notes don't start with a blank line.
        table.change(id, {
          data: { ...now, notes: [toTextOrEmpty(now['notes']), words].filter(Boolean).join('\n') },
          updated_at: new Date().toISOString(),
        })
        return {
          text: `It’s now in the notes for “${name}”.`,
          events: [createResourceChangedEvent('creatives', Number(id))],
        }
      },
    },
  }
}

/**
 * Matches requests to discuss or develop a saved item. The app writes these requests for the user.
 */
const DISCUSSION_PATTERN =
  /\b(?:read|review|develop|saved|settings|let['’]s|creative_video_save)\b/i

/**
 * Stores a new item and returns an answer that opens the studio and announces the change with the
 * ID that the table has just assigned.
 */
const addCreativeItemAndAnswer = (
  turn: Turn,
  kind: Kind,
  name: string,
  data: object,
  text: string,
): Answer => {
  const { id } = turn.world.use(items).add({ kind, name, data: { ...data } })
  return {
    text,
    events: [createOpenPanelEvent(turn, 'creatives'), createResourceChangedEvent('creatives', id)],
  }
}

/**
 * `creative_video_save` is in the pattern for videos as well as in the one for discussions, so a
 * request with just that word fits both the topic and its act.
 */
export const topics: readonly Topic[] = [
  {
    called: 'videos',
    pattern: /\b(?:videos?|films?|creative_video_save)\b/i,
    panel: 'creatives',
    entries: createEntriesGetter('video'),
    acts: [
      {
        pattern: DISCUSSION_PATTERN,
        answer: (turn, entry) =>
          startItemDiscussion(
            turn,
            entry,
            'What should it show, what should it say, and how long can it be?',
          ),
      },
    ],
    make: (turn, subject) => createVideoBriefAndAnswer(turn, subject),
  },
  {
    called: 'brand kits',
    pattern: /\bbrand(?: kits?|s)?\b/i,
    panel: 'creatives',
    // `flat` accepts a list of colors as well as a single value, and missing colors become an
    // empty text. If headings and body share a font, it is named once. The text is the first
    // answer in the questionnaire.
    entries: (world) =>
      getCreativeItemsOfKind(world, 'brand').map(({ id, name, data }) => ({
        id,
        title: name,
        facts: {
          Colors: [data['colors']].flat().join(', '),
          Fonts: [...new Set([data['heading_font'], data['body_font']])].join(', '),
        },
        text: toTextOrEmpty(Object.values(data['questionnaire'] ?? {})[0]),
      })),
    acts: [
      {
        pattern: DISCUSSION_PATTERN,
        answer: (turn, entry) =>
          startItemDiscussion(turn, entry, 'How should it make people feel?'),
      },
    ],
    // The name is repeated in the data, because the studio's save route takes an item's name from
    // there.
    make: (turn, words) =>
      addCreativeItemAndAnswer(
        turn,
        'brand',
        'New brand kit',
        { ...newBrandKit(), name: 'New brand kit', notes: words },
        'I’ve created a brand kit in Creatives and added what you told me to its notes. Choose its colors and add your logo there.',
      ),
  },
  {
    called: '3D prototypes',
    pattern: /\b(?:prototypes?|3d (?:designs?|models?))\b/i,
    panel: 'creatives',
    entries: createEntriesGetter('cad'),
    acts: [
      {
        pattern: DISCUSSION_PATTERN,
        answer: (turn, entry) =>
          startItemDiscussion(
            turn,
            entry,
            'What is it for, what does it have to hold, and how big can it be?',
          ),
      },
    ],
    // Only the first 60 characters become the name, which keeps it within the table's limit of
    // 190. The notes hold everything the user wrote.
    make: (turn, words) =>
      addCreativeItemAndAnswer(
        turn,
        'cad',
        words.slice(0, 60),
        { ...newCadDocument(), title: words.slice(0, 60), notes: words },
        'I’ve created a prototype in Creatives, under 3D & Print, and added what you told me to its notes. Add the measurements there.',
      ),
  },
  {
    called: 'templates',
    pattern: /\b(?:templates?|layouts?)\b/i,
    panel: 'creatives',
    // Joins two sources: templates saved in the studio and those in the table of company
    // templates. Only the latter have a status and a document type to show.
    entries: (world) => [
      ...createEntriesGetter('template')(world),
      ...world
        .use(companyTemplates)
        .templates.all()
        .map(({ id, name, doc_type, status }) => ({
          id,
          title: name,
          is: [status],
          facts: { Kind: doc_type },
          next: 'You can copy it as a new design in Creatives, under Templates. The original won’t change.',
        })),
    ],
  },
]
