/*
 * Defines what the assistant can do with conversations, folders and the web. Each skill pairs a
 * pattern with a function that receives the turn and the text captured by the pattern, and returns
 * an answer or null. Web requests get a fixed reply with sample sources, whereas moving a
 * conversation really changes its record.
 */
import type { ChatFolder } from '../../../src/chat/engine/records.ts'
import type { Answer, Turn } from '../../assistant/answer.ts'
import { startPictureGeneration, startWebResearch } from '../../assistant/demos.ts'
import { explainCommandFromHelpGuide } from '../../assistant/guide.ts'
import { addYesNoQuestion } from '../../assistant/next.ts'
import type { Skill } from '../../assistant/skills.ts'
import { describeEntry } from '../../assistant/answerAboutEntries.ts'
import { containsWords } from '../../assistant/words.ts'
import conversations from './conversations.ts'
import folders from './folders.ts'
import { WEB_SOURCES } from './sample.ts'
import { CONVERSATIONS } from './topics.ts'

const skills: Skill[] = [
  {
    example: 'Search the web for slate prices',
    pattern: /^search the web for:? (.+)$/i,
    answer: (_turn, subject = '') => getSampleWebSearchAnswer(subject),
  },
  {
    // Matches questions that only the web can answer.
    pattern:
      /^(?:what(?:’s|'s| is) (?:the (?=weather)|the latest news (?:about|on) )|look at (?=\S+\.[a-z]+\b))(.+)$/i,
    // The lookahead keeps "weather" in the captured text: "what’s the weather in Oslo" gives
    // "weather in Oslo". For "what’s the latest news about slate", the subject is just "slate".
    answer: (_turn, subject = '') => getSampleWebSearchAnswer(subject),
  },
  {
    example: 'What were we working on last time?',
    pattern: /^what were we working on\b/i,
    answer(turn) {
      // Takes the first entry, so the order of getReadableThreads decides which conversation
      // counts as the latest. Conversations without an assistant answer have no entry, and if none
      // is left the result is null.
      const [latest] = CONVERSATIONS.entries(turn.world)
      return latest ? describeEntry(turn, CONVERSATIONS, latest) : null
    },
  },
  {
    pattern: /^check (?:this|that|it) online$/i,
    // The pattern captures nothing, so the reply gets a fixed phrase as its subject.
    answer: () => getSampleWebSearchAnswer('what’s above'),
  },
  {
    // The local assistant can't calculate, so it shows what the help guide says.
    pattern: /^calculate .+$/i,
    answer: (turn) => explainCommandFromHelpGuide(turn, turn.text),
  },
  {
    example: 'Move this conversation to the folder Marketing',
    pattern:
      /^(?:move|put|file) this (?:conversation|chat) (?:to|into|in) (?:the )?(?:folder )?(.+)$/i,
    // The pattern strips "the" and "folder", so "to the folder Marketing" gives the name
    // "Marketing". If a folder matches, the conversation moves at once. Otherwise the answer lists
    // the existing folders and asks whether to add one.
    answer({ world, threadId }, name = '') {
      const table = world.use(folders)
      // Shared by both outcomes, so a folder that was just added is confirmed in the same words as
      // an existing one.
      const moveConversationToFolder = ({ id, folder_name }: ChatFolder): Answer => {
        world.use(conversations).threads.change(threadId, { folder_id: id })
        return { text: `This conversation is now in “${folder_name}”.` }
      }
      const all = table.all()
      // If several folder names contain the words, the first in the table wins.
      const folder = all.find(({ folder_name }) => containsWords(folder_name, name))
      if (folder) return moveConversationToFolder(folder)
      const folderNames = all.map(({ folder_name }) => folder_name).join(', ')
      return addYesNoQuestion(
        { text: `I couldn’t find a folder called “${name}”. You have ${folderNames}.` },
        'Should I add it?',
        () => moveConversationToFolder(table.add({ folder_name: name })),
      )
    },
  },
  {
    pattern: /^research (.+?)(?: thoroughly)?$/i,
    answer: startSampleWebResearch,
  },
  {
    example: 'Generate an image of a roof',
    pattern: /^(?:generate|create|draw|make) an? (?:image|picture|drawing) of .+$/i,
    answer: startPictureGeneration,
  },
  {
    // Matches the message that the app sends after other models have reviewed an answer.
    pattern:
      /second opinion review\*\*[^]*?\*\*consensus:\*\* ([^]+?)\s*can you address these points\??$/i,
    // The captured text runs from the consensus label to the closing question and may span several
    // lines, so it is trimmed before it is quoted.
    answer: (_turn, verdict = '') => ({
      text: `The reviewers say: “${verdict.trim()}” I can’t revise an answer here. Ask again and say what was missing, or continue with the answer you trust most.`,
    }),
  },
]
export default skills

export function startSampleWebResearch(turn: Turn): Answer {
  const text =
    'I’m on it. The local service can’t search the web, so its report is always about shingles.'
  // `text` comes after the spread so that it replaces the text from startWebResearch and keeps
  // everything else.
  return { ...startWebResearch(turn), text }
}

/**
 * The sources are given twice, in `meta` and in `stored`, so a change to one must also be made to
 * the other.
 */
export const getSampleWebSearchAnswer = (subject: string): Answer => ({
  steps: ['Searching the web…', 'Reviewing the most relevant results…'],
  text: `The local service can’t search the web. A real answer about “${subject}” would list its sources, like this one does.`,
  meta: { sources: WEB_SOURCES, web_search_used: true },
  stored: { sources: WEB_SOURCES },
})
