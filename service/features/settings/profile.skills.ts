/*
 * Answers chat messages in which users ask about their own profile or change it. Each skill pairs
 * a pattern with a function that gets the turn and, where the pattern captures text, that text.
 * Changes go to the login record of the session's user, which the profile endpoints also read. The
 * profile interview is a chain: each question carries a reply handler that handles the answer and
 * then asks the next question.
 */
import { getTimeZones, formatTimeZoneName } from '../../../src/lib/time.ts'
import type { Answer, Turn } from '../../assistant/answer.ts'
import { createOpenPanelEvent } from '../../assistant/events.ts'
import { STOP_PATTERN } from '../../assistant/next.ts'
import type { Skill } from '../../assistant/skills.ts'
import { NUMBER, parseNumberWord } from '../../assistant/spans.ts'
import { createWordMatcher, containsWords } from '../../assistant/words.ts'
import session from '../app/session.ts'
import people from '../users/people.ts'
import { NEWS_TOPICS } from './profile.ts'
import { getVisibleMemories } from './topics.ts'

const skills: Skill[] = [
  {
    example: 'What do you know about me?',
    pattern: /^what do you know about me\b/i,
    answer(turn) {
      const { name, title, timezone, personal_preferences } = getCurrentUser(turn)
      const { id } = turn.world.use(session).user
      // Visible memories can belong to other people, so this keeps only those that the user owns.
      const remembered = getVisibleMemories(turn.world).filter(({ owner_id }) => owner_id === id)
      // Empty entries are filtered out below, so a user without preferences doesn't get a bare
      // dash. The title is optional too: "Site Manager" is added as ", site manager", and no title
      // adds nothing.
      const lines = [
        `You’re ${name}${title ? `, ${title.toLowerCase()}` : ''}. Your time zone is ${formatTimeZoneName(timezone ?? '')}.`,
        personal_preferences,
        ...remembered.map(({ memory_value }) => memory_value),
      ]
      return {
        steps: ['Reading your profile…'],
        text: `${lines
          .filter(Boolean)
          .map((line) => `- ${line}`)
          .join(
            '\n',
          )}\n\nThis comes from My Profile and from what you asked me to remember. Change anything that isn’t right.`,
        events: [createOpenPanelEvent(turn, 'profile')],
      }
    },
  },
  {
    example: 'Change my time zone to Chicago',
    pattern: /^(?:change|set) my time ?zone to (.+)$/i,
    answer(turn, place = '') {
      // Searches for the user's words in the display names, and the first match wins. The zone's
      // identifier is saved, not its display name.
      const zone = getTimeZones().find((it) => containsWords(formatTimeZoneName(it), place))
      if (!zone)
        return {
          text: `I don’t know the time zone for “${place}”. Tell me a major city in that time zone.`,
        }
      changeCurrentUser(turn, { timezone: zone })
      return {
        text: `Your time zone is now ${formatTimeZoneName(zone)}.`,
        events: [createOpenPanelEvent(turn, 'profile')],
      }
    },
  },
  {
    pattern: /^use (.+) news in my (?:morning )?briefing$/i,
    answer(turn, words = '') {
      // Here the label is searched for in the user's words, the reverse of the time zone lookup.
      // One message can therefore select several topics: "Weather and Sports" contains two labels.
      const selectedTopics = NEWS_TOPICS.filter(({ label }) => containsWords(words, label))
      const labels = NEWS_TOPICS.map(({ label }) => label).join(', ')
      if (selectedTopics.length === 0)
        return { text: `I can include news about these topics: ${labels}.` }
      // Replaces the earlier selection instead of adding to it. Keys are stored, while the replies
      // show labels.
      changeCurrentUser(turn, { news_topics: selectedTopics.map(({ key }) => key) })
      return {
        text: `Your briefing will include ${selectedTopics.map(({ label }) => label).join(' and ')} starting tomorrow. You can also choose from these topics: ${labels}.`,
      }
    },
  },
  {
    pattern: /^help me complete my profile\b/i,
    // QUESTIONS is declared further down, so it may only be read inside the function. Reading it
    // while this array is built would throw.
    answer: (turn) => askNextProfileQuestion(turn, QUESTIONS),
  },
]
export default skills

const getCurrentUser = ({ world }: Turn) => world.use(people).logins.get(world.use(session).user.id)

const changeCurrentUser = ({ world }: Turn, values: object) =>
  world.use(people).logins.change(world.use(session).user.id, values)

type Question = readonly [field: string, asks: string]

/**
 * The order here is the order of asking. Each field names a property of the login record, and
 * "years_experience" is the one whose answer must contain a number.
 */
const QUESTIONS: readonly Question[] = [
  ['title', 'What do you do in the company?'],
  ['cell_phone', 'What number can people reach you at?'],
  ['languages', 'Which languages do you speak with customers?'],
  ['years_experience', 'How many years have you been in the industry?'],
  ['bio', 'What should people know about you, in a sentence or two?'],
]

/** Returns the number of years in a text such as "12 years" or "twelve". */
function parseNumberOfYears(words: string): number | null {
  // If nothing matches, exec returns null and the empty array leaves `said` undefined. The result
  // is then null, which callers can tell apart from zero years.
  const [said] = new RegExp(`\\b${NUMBER}\\b`, 'i').exec(words) ?? []
  return said ? parseNumberWord(said) : null
}

/**
 * Asks the user for the profile fields that are still empty, one at a time. Each answer is saved
 * immediately.
 */
function askNextProfileQuestion(turn: Turn, questions: readonly Question[], prefix = ''): Answer {
  // If no field is empty, findIndex returns -1, the lookup gives undefined, and `field` stays
  // undefined. That ends the interview, as does an empty list of questions.
  const open = questions.findIndex(([field]) => !getCurrentUser(turn)[field])
  const [field, asks] = questions[open] ?? []
  if (!field) return { text: `${prefix}That’s all: your profile is complete.` }
  return {
    text: `${prefix}${asks} Say “skip” to move on.`,
    next: {
      reply(nextTurn, words) {
        // Starts after the current question, so a skipped question doesn't return in this
        // interview even though its field is still empty. With five questions and `open` at 2, two
        // remain.
        const rest = questions.slice(open + 1)
        // Stopping and skipping are checked before anything is saved. Otherwise "skip" would be
        // stored as the user's title, for example.
        if (STOP_PATTERN.test(words))
          return { text: 'All right. I’ve saved everything you told me.' }
        if (createWordMatcher(words)('skip')) return askNextProfileQuestion(nextTurn, rest)
        const years = field === 'years_experience' ? parseNumberOfYears(words) : null
        // Passes the list from the current question on, not `rest`, so the same question is asked
        // again after the hint.
        if (field === 'years_experience' && years === null)
          return askNextProfileQuestion(nextTurn, questions.slice(open), 'Please enter a number. ')
        // For other fields `years` is null, so the user's words are saved as typed. The `??` also
        // keeps a 0, which `||` would replace with the text.
        changeCurrentUser(nextTurn, { [field]: years ?? words })
        return askNextProfileQuestion(nextTurn, rest, 'Saved. ')
      },
    },
  }
}
