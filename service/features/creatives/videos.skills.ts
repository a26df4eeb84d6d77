import type { UiEvent } from '../../../src/lib/uiEvents.ts'
import { newVideoProject } from '../../../src/creatives/video/project.ts'
import type { Answer, Turn } from '../../assistant/answer.ts'
import { changed } from '../../assistant/events.ts'
import type { Skill } from '../../assistant/skills.ts'
import { ACCOUNT } from '../../company/company.ts'
import type { World } from '../../world/world.ts'
import session from '../app/session.ts'
import type { StoredItem } from './items.ts'
import videos from './videos.ts'

const skills: Skill[] = [
  {
    example: 'Make a video about Harbor Street',
    hears:
      /^(?:make|create|start|plan)(?: me)?(?: an?| another)?(?: new| short)* video (?:about|of|for|on) (.+)$/i,
    answer: (turn, subject = '') => makeVideo(turn, subject),
  },
  {
    example: 'Shorten my video to 12 seconds',
    hears:
      /^(?:shorten|extend|lengthen|set|change|make|cut) (?:my|the) (?:last )?video(?:'s length)? (?:to )?(\d+) seconds?(?: long)?$/i,
    answer: (turn, seconds) => {
      const [video] = turn.world
        .use(videos)
        .briefs.all()
        .filter(({ kind }) => kind === 'video')
      if (!video) return { text: 'There is no video yet. Tell me what it should show.' }
      const duration = Math.min(60, Math.max(4, Number(seconds)))
      turn.world.use(videos).briefs.change(video.id, {
        data: { ...video.data, duration },
        updated_at: new Date().toISOString(),
      })
      return {
        steps: ['Reading the brief…', 'Saving it…'],
        text: `“${video.name}” is planned with ${duration} seconds now. Its finished versions stay as they are.`,
        events: [changed('creatives', video.id)],
      }
    },
  },
]
export default skills

export function makeVideo(turn: Turn, subject: string): Answer {
  const title = `${subject.charAt(0).toUpperCase()}${subject.slice(1)}`.slice(0, 190)
  const video = turn.world.use(videos).briefs.add({
    kind: 'video',
    name: title,
    data: {
      ...newVideoProject(),
      title,
      brief: `A short, calm video about ${subject}: how it looked before, the work, and how it looks now.`,
      scenes: [
        { visual: `${title}, early in the morning`, copy: '' },
        { visual: 'Hands at work, close up', copy: '' },
        { visual: 'The finished work in the evening light', copy: 'Dry by tonight.' },
      ],
      duration: 12,
    },
  })
  return {
    steps: ['Writing the brief…'],
    text: `The brief for “${title}” is ready, with three scenes and 12 seconds. It waits in Creatives, under Video. Nothing is filmed before you have seen its plan.`,
    events: [madeInChat(turn.world, video)],
  }
}

const madeInChat = (world: World, { id, revision, name }: StoredItem): UiEvent => ({
  ...changed('creatives', id),
  domain: 'creatives',
  resource_type: 'creative_video',
  action: 'created',
  origin: 'chat',
  account_id: ACCOUNT.id,
  user_id: world.use(session).user.id,
  revision,
  title: name,
})
