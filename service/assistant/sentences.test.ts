/*
 * Checks that the suggestions the app shows to users are ones the assistant can handle. Sentences
 * are collected from several catalogs, their bracketed placeholders are filled with sample values,
 * and those that need an earlier answer are left out. The rest are sent to the assistant one by
 * one, and the test fails with a list of the sentences that were not understood or not carried
 * out.
 */
import { expect, test } from 'vitest'
import { PROMPT_CATALOG } from '../../src/chat/tools/prompts/catalog.ts'
import { GUIDES } from '../../src/panels/campaigns/guides/guides.ts'
import { FINANCE_PROVIDER_PROMPTS } from '../../src/panels/finance/prompts.ts'
import { HELP_GUIDE_CATALOG } from '../../src/panels/help/guide/catalog.ts'
import { createWorld, type World } from '../world/world.ts'
import { createAssistantAnswer } from './assistant.ts'
import { HINTS, WELCOMES } from './intros.ts'
import { parseUserRequest } from './request.ts'
import { FREE_DAY } from './askAssistant.ts'

/** Sample values for the placeholders in brackets. */
const FILLINGS: [about: RegExp, words: string][] = [
  [/name|person|customer|client|contact|employee|colleague|sender/i, 'Joan Milton'],
  [/company|business/i, 'Milton Bakery'],
  [/zone/i, 'Chicago'],
  [/date|day|when|time/i, FREE_DAY],
  [/town|city|place|address|area/i, 'Port Alder'],
  [/file|document/i, 'price-list.xlsx'],
  [/folder/i, 'Marketing'],
  [/number|amount|hours|sum|price/i, '20'],
]
/**
 * The first matching row wins, so the order of `FILLINGS` matters: “[time zone]” becomes “Chicago”
 * only because the zone row comes before the one for times. A placeholder that matches no row
 * becomes “Harbor Street roof”.
 */
const fillPlaceholders = (text: string) =>
  text.replaceAll(
    /\[([^\]]+)\]/g,
    (_place, asked: string) =>
      FILLINGS.find(([about]) => about.test(asked))?.[1] ?? 'Harbor Street roof',
  )

/** Suggestions that only work after another message, because they refer to its answer. */
const LATER = [
  'Make it shorter',
  'Make it two pages shorter',
  'Make it friendlier and cut the last paragraph',
  'Mention that we offer a 20% discount',
  'Write it in Spanish',
]

/**
 * Accepts curly and straight quotation marks and returns the text between them without the marks.
 */
const getQuotedTexts = (text: string) =>
  [...text.matchAll(/[“"]([^”"]+)[”"]/g)].map(([, said = '']) => said)

const SUGGESTED = {
  'the help guide': HELP_GUIDE_CATALOG.flatMap(({ topics }) => topics)
    .flatMap(({ subsections }) => subsections)
    .flatMap(({ commands = [] }) => commands.map(({ cmd }) => cmd)),
  'a tool’s explanation': HINTS.flatMap(({ ask }) => getQuotedTexts(ask)),
  'a tool’s welcome': WELCOMES.flatMap(({ examples = [] }) => examples),
  'the prompt library': PROMPT_CATALOG.map(({ prompt }) => prompt),
  'a view of the campaigns': Object.values(GUIDES).map(({ question }) => question),
  'a finance service': Object.values(FINANCE_PROVIDER_PROMPTS).flat(),
}

const turn = { navigationToken: '', quickAction: '', files: [], missingFiles: [] }

/**
 * Returns whether the assistant doesn't understand a request, or doesn't perform it. Each request
 * starts a new conversation.
 */
function isUnanswered(world: World, text: string, threadId: number): boolean {
  const answer = createAssistantAnswer({ world, text, threadId, ...turn })
  const { newThing, isCommand } = parseUserRequest(text)
  // One of these fields is taken as evidence that the assistant did something or offered a next
  // step, rather than only replying with text.
  const isDone = answer.events ?? answer.lastEvents ?? answer.next ?? answer.later
  // A plain text reply is enough for a question, but not for a command or a request for a new
  // thing. The quoted phrase must match the assistant's wording for requests it doesn't
  // understand.
  return (
    answer.text.includes('more than a local assistant knows') ||
    ((newThing !== null || isCommand) && !isDone)
  )
}

/** Timeout for hundreds of sentences on a busy machine. */
const TIMEOUT_MS = 240_000

test.each(Object.entries(SUGGESTED))(
  'all suggestions from %s get an answer',
  (_by, texts) => {
    // An empty list would pass the last check without testing anything.
    expect(texts).not.toEqual([])
    // Placeholders are filled first, so entries in `LATER` must equal the finished sentence
    // exactly.
    const sentences = texts.map(fillPlaceholders).filter((text) => !LATER.includes(text))
    const world = createWorld([])
    // Each index gives a separate thread id, so no sentence continues the conversation of another.
    // Comparing the remaining sentences with an empty list makes a failure name them.
    expect(sentences.filter((text, index) => isUnanswered(world, text, -index))).toEqual([])
  },
  TIMEOUT_MS,
)
