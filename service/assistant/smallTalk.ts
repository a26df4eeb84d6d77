/*
 * Answers greetings, stray confirmations and thanks with fixed texts; the patterns are anchored at
 * both ends, so longer requests don't match.
 */
import type { Skill } from './skills.ts'

const skills: Skill[] = [
  {
    pattern: /^(?:hi|hello|hey|good (?:morning|afternoon|evening))(?: there| quorvin)?$/i,
    answer: () => ({
      text: 'Hello! Ask me which quotes are open, or tell me to add a task. Type “help” for more ideas.',
    }),
  },
  {
    pattern: /^(?:yes|go ahead|do it|send it|approved?)\b.{0,9}$/i,
    // Up to nine more characters may follow: “send it tomorrow” matches, “send it to Milton
    // Bakery” doesn't.
    answer: () => ({
      text: 'There’s nothing to confirm right now. What would you like me to do?',
    }),
  },
  {
    pattern:
      /^(?:many thanks|thanks|thank you|great|good|perfect|ok|okay|fine|looks good)(?: very much| a lot)?$/i,
    answer: () => ({ text: 'You’re welcome.' }),
  },
]
export default skills
