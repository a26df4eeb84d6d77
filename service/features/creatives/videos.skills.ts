/*
 * Lets the assistant create and adjust video briefs from chat messages. Each skill pairs a pattern
 * with an answer function, which receives the captured text after the turn. Two of the skills
 * share one function that stores a brief and announces it, another changes the duration of a
 * stored brief, and the brainstorming skill only returns text. The events in an answer tell the
 * app which brief was created or changed.
 */
import type { UiEvent } from '../../../src/lib/uiEvents.ts'
import { newVideoProject } from '../../../src/creatives/video/project.ts'
import type { Answer, Turn } from '../../assistant/answer.ts'
import { createResourceChangedEvent } from '../../assistant/events.ts'
import { createDraftAnswer } from '../../assistant/next.ts'
import type { Skill } from '../../assistant/skills.ts'
import { ACCOUNT } from '../../company/company.ts'
import type { World } from '../../world/world.ts'
import session from '../app/session.ts'
import type { StoredFile } from '../files/files.ts'
import type { StoredItem } from './items.ts'
import videos from './videos.ts'

const skills: Skill[] = [
  {
    example: 'Make a video about Harbor Street',
    pattern:
      /^(?:make|create|start|plan)(?: me)?(?: an?| another)?(?: new| short)* video (?:about|of|for|on) (.+)$/i,
    // The captured text is everything after “about”, “of”, “for” or “on”; for the example it is
    // “Harbor Street”.
    answer: (turn, subject = '') => createVideoBriefAndAnswer(turn, subject),
  },
  {
    example: 'Shorten my video to 12 seconds',
    pattern:
      /^(?:shorten|extend|lengthen|set|change|make|cut) (?:my|the) (?:last )?video(?:'s length)? (?:to )?(\d+) seconds?(?: long)?$/i,
    answer: (turn, seconds) => {
      // Briefs of other kinds share this table, so they are filtered out before the first one is
      // taken.
      const [video] = turn.world
        .use(videos)
        .briefs.all()
        .filter(({ kind }) => kind === 'video')
      if (!video) return { text: 'There’s no video yet. Tell me what it should show.' }
      // Keeps the duration between 4 and 60: a request for 90 seconds is saved as 60, and one for
      // 2 as 4. The answer quotes the limited value, so the user sees what was saved.
      const duration = Math.min(60, Math.max(4, Number(seconds)))
      // The existing data is spread first, because data is passed as a whole object and the other
      // fields of the brief would be missing without it.
      turn.world.use(videos).briefs.change(video.id, {
        data: { ...video.data, duration },
        updated_at: new Date().toISOString(),
      })
      return {
        steps: ['Reading the brief…', 'Saving it…'],
        text: `“${video.name}” is now planned for ${duration} seconds. Finished versions won’t change.`,
        events: [createResourceChangedEvent('creatives', video.id)],
      }
    },
  },
  {
    // The assistant can't change an unsaved brief, so it suggests text that the user can paste.
    pattern: /^help me brainstorm this unsaved video brief\b[^]*?\btitle: ([^\n]+)/i,
    // Stores nothing and sends no event; the title from the message is only quoted in the
    // introduction.
    answer: (_turn, title) =>
      createDraftAnswer(
        `Here are some ideas for “${title}” that you can copy:`,
        `Creative direction: one day, from the first look to the finished work, calm and close.\n\nSuggested script: This morning it was old. [What you did.] Tonight it is dry.\n\nAudio direction: one warm voice, quiet music, the sound of tools.`,
      ),
  },
  {
    pattern: /^turn (?:this|these) (?:photos?|pictures?) into an? (?:\d+-second )?(ad|video)\b.*$/i,
    answer(turn, kind = '') {
      // Other attachments are ignored. If no image remains, the user is asked for photos before
      // any brief is created.
      const photos = turn.files.filter(({ content }) => content.type.startsWith('image/'))
      if (photos.length === 0) return { text: 'Attach the photos I should use, then ask again.' }
      // The subject becomes part of a sentence and of the title: two photos and “ad” give “these
      // photos as an ad”, which is capitalized for the title.
      return createVideoBriefAndAnswer(
        turn,
        `${photos.length === 1 ? 'this photo' : 'these photos'} as ${kind === 'ad' ? 'an ad' : 'a film'}`,
        photos,
      )
    },
  },
]
export default skills

export function createVideoBriefAndAnswer(
  turn: Turn,
  subject: string,
  photos: readonly StoredFile[] = [],
): Answer {
  // Capitalizes the first letter and cuts the title to 190 characters. The brief text uses the
  // subject uncut and in its original case.
  const title = `${subject.charAt(0).toUpperCase()}${subject.slice(1)}`.slice(0, 190)
  // Three scenes in 12 seconds fit the planner's 4 seconds per shot, so a full plan gets three
  // shots with one scene each. The reply below states both numbers and has to change together with
  // them.
  const video = turn.world.use(videos).briefs.add({
    kind: 'video',
    name: title,
    data: {
      ...newVideoProject(),
      title,
      brief: `A short, calm video about ${subject}: before, during the work, and after.`,
      scenes: [
        { visual: `${title}, early in the morning`, copy: '' },
        { visual: 'Hands at work, close up', copy: '' },
        { visual: 'The finished work in the evening light', copy: 'Dry by tonight.' },
      ],
      duration: 12,
      references: photos.map(({ id }) => ({ file_id: id, notes: '' })),
    },
  })
  return {
    steps: ['Writing the brief…'],
    text: `The brief for “${title}” is ready: three scenes in 12 seconds. You’ll find it in Creatives, under Video. Nothing is generated until you’ve approved the plan.`,
    events: [createVideoCreatedEvent(turn.world, video)],
  }
}

/**
 * Starts from the general change event and then overrides fields, so the order of the spread
 * matters: the specific type and action have to come last.
 */
const createVideoCreatedEvent = (world: World, { id, revision, name }: StoredItem): UiEvent => ({
  ...createResourceChangedEvent('creatives', id),
  domain: 'creatives',
  resource_type: 'creative_video',
  action: 'created',
  origin: 'chat',
  account_id: ACCOUNT.id,
  user_id: world.use(session).user.id,
  revision,
  title: name,
})
