import type { Answer } from '../../assistant/answer.ts'
import { ROUTE } from '../../assistant/demos.ts'
import type { Skill } from '../../assistant/skills.ts'

const skills: Skill[] = [
  {
    // Matches a question about a route that is sent again with a starting point before it:
    // "Starting from Port Alder: How do I get to …".
    pattern: /^(?:starting from (.+?)|use (.+?) as my approximate starting point for): (.+)$/i,
    answer: (_turn, exactStart, approximateStart, question = '') =>
      createSampleRouteAnswer(exactStart ?? approximateStart ?? '', question),
  },
  {
    example: 'How do I get to 12 Harbor Street?',
    pattern:
      /\b(?:how do (?:i|we) get|how long do (?:i|we) need|when do (?:i|we) have to leave)\b.*(?<! have) to /i,
    answer(turn) {
      const from = / from (.+?) to /i.exec(turn.text)?.[1]
      if (from || turn.isLocated) return createSampleRouteAnswer(from ?? 'Where you are', turn.text)
      const question = { original_request: turn.text, approximate_label: 'Port Alder' }
      return {
        text: 'Where do you want to start?',
        lastEvents: [{ type: 'travel_location_required', ...question }],
        // A message with a colon isn't the user's reply. It's the original question, which the app
        // has sent again together with the starting point, and the skill above answers it.
        next: {
          reply: (_later, place) =>
            place.includes(':')
              ? null
              : createSampleRouteAnswer(place.replace(/^from /i, ''), turn.text),
        },
      }
    },
  },
]
export default skills

function createSampleRouteAnswer(origin_label: string, question: string): Answer {
  const destination = /.* to (?:be at )?(.+?)(?: by .+)?[?.]?$/i.exec(question)?.[1]
  const destination_label = destination ?? ROUTE.destination_label
  return {
    steps: ['Looking at the traffic…'],
    text: `The local service doesn’t have maps. Directions to ${destination_label} would look like this sample.`,
    lastEvents: [{ type: 'travel_route', route: { ...ROUTE, origin_label, destination_label } }],
  }
}
