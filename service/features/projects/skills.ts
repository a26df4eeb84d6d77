import type { Turn } from '../../assistant/answer.ts'
import { changed, openPanel } from '../../assistant/events.ts'
import type { Skill } from '../../assistant/skills.ts'
import { capitalized, mentions } from '../../assistant/words.ts'
import session from '../app/session.ts'
import { writeTo } from '../chat/team.skills.ts'
import people from '../users/people.ts'
import projectNotes from './notes.ts'
import projects from './projects.ts'

const skills: Skill[] = [
  {
    example: 'Create a project: garage roof',
    pattern:
      /^(?:add|create|make|start|set up)(?: me)? an? (?:new )?project\b[:,]?(?: for| called)? (.+)$/i,
    answer(turn, name = '') {
      const { id, project_name } = turn.world
        .use(projects)
        .create({ project_name: capitalized(name) })
      return {
        steps: ['Setting up the project…'],
        text: `“${project_name}” is among your projects. Add its people and dates there.`,
        events: [openPanel(turn, 'projects'), changed('projects', id)],
      }
    },
  },
  {
    example: 'Add a note to Harbor Street roof: the gate is 2.1 m wide',
    pattern: /^add a note to (?:the )?(?:project )?(.+?): (.+)$/i,
    answer(turn, name = '', note = '') {
      const project = projectCalled(turn, name)
      if (!project) return null
      turn.world.use(projectNotes).add({
        project_id: project.id,
        title: capitalized(note).slice(0, 80),
        note: capitalized(note),
        source_thread_id: turn.threadId,
      })
      return {
        text: `The note was added to ${project.project_name}.`,
        events: [openPanel(turn, 'projects'), changed('projects', project.id)],
      }
    },
  },
  {
    example: 'Tell everyone on the project Harbor Street roof: the scaffold comes at seven',
    pattern:
      /^tell (?:everyone|everybody|all|the team) (?:on|in|of) (?:the )?(?:project )?(.+?): (.+)$/i,
    answer(turn, name = '', text = '') {
      const project = projectCalled(turn, name)
      if (!project) return null
      const me = turn.world.use(session).user.id
      const team = turn.world
        .use(people)
        .team()
        .filter(({ id }) => id !== me && project.members.includes(id))
      return writeTo(turn, team, capitalized(text))
    },
  },
]
export default skills

const projectCalled = ({ world }: Turn, words: string) =>
  world
    .use(projects)
    .all()
    .find(({ project_name }) => mentions(words, project_name))
