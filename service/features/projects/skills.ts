/*
 * Lets people create a project, add a note to one, or message its team by writing a sentence in
 * the chat. The groups that a pattern captures become the arguments of `answer`, after the turn.
 * The skills for existing projects go through `performActionOnProject`, which looks the project up
 * by name before it runs their action.
 */
import type { Answer, Turn } from '../../assistant/answer.ts'
import { createResourceChangedEvent, createOpenPanelEvent } from '../../assistant/events.ts'
import { findRowsByName, performOrAskWhichRow } from '../../assistant/findRowsByName.ts'
import type { Skill } from '../../assistant/skills.ts'
import { capitalize } from '../../assistant/words.ts'
import session from '../app/session.ts'
import { sendMessageToPeople } from '../chat/team.skills.ts'
import people from '../users/people.ts'
import projectNotes from './notes.ts'
import projects, { type Project } from './projects.ts'

const skills: Skill[] = [
  {
    example: 'Create a project: garage roof',
    pattern:
      /^(?:add|create|make|start|set up)(?: me)? an? (?:new )?project\b[:,]?(?: for| called)? (.+)$/i,
    answer(turn, name = '') {
      // Only the first letter is up to `capitalize`; the rest of the answer uses the name as the
      // project table returned it.
      const { id, project_name } = turn.world
        .use(projects)
        .createProject({ project_name: capitalize(name) })
      return {
        steps: ['Setting up the project…'],
        text: `“${project_name}” is in your projects. Add its people and dates there.`,
        events: [
          createOpenPanelEvent(turn, 'projects'),
          createResourceChangedEvent('projects', id),
        ],
      }
    },
  },
  {
    example: 'Add a note to Harbor Street roof: the gate is 7 ft wide',
    pattern: /^add a note to (?:the )?(?:project )?(.+?): (.+)$/i,
    // The first group is as short as possible, so the name ends at the first colon that is
    // followed by a space. “Harbor Street roof: gate: 7 ft” gives the project “Harbor Street roof”
    // and the note “gate: 7 ft”.
    answer: (turn, name = '', note = '') =>
      performActionOnProject(turn, name, (nextTurn, { id, project_name }) => {
        // The title is cut off at 80 characters, while `note` keeps the full text.
        nextTurn.world.use(projectNotes).add({
          project_id: id,
          title: capitalize(note).slice(0, 80),
          note: capitalize(note),
          source_thread_id: nextTurn.threadId,
        })
        return {
          text: `The note was added to ${project_name}.`,
          events: [
            createOpenPanelEvent(nextTurn, 'projects'),
            createResourceChangedEvent('projects', id),
          ],
        }
      }),
  },
  {
    example: 'Tell everyone on the project Harbor Street roof: the scaffold comes at seven',
    pattern:
      /^tell (?:everyone|everybody|all|the team) (?:on|in|of) (?:the )?(?:project )?(.+?): (.+)$/i,
    answer: (turn, name = '', text = '') =>
      performActionOnProject(turn, name, (nextTurn, { members }) => {
        const currentUserId = nextTurn.world.use(session).user.id
        // The sender is left out, so people don't get their own message. Members who aren't in
        // `getTeam()` are left out too.
        const team = nextTurn.world
          .use(people)
          .getTeam()
          .filter(({ id }) => id !== currentUserId && members.includes(id))
        return sendMessageToPeople(nextTurn, team, capitalize(text))
      }),
  },
]
export default skills

/**
 * Actions have to use the turn that they are given, not the one from the original question,
 * because they may run only after the user has chosen between several projects.
 */
function performActionOnProject(
  turn: Turn,
  projectName: string,
  action: (turn: Turn, project: Project) => Answer,
): Answer | null {
  const getProjectName = (it: Project) => it.project_name
  const all = turn.world.use(projects).all()
  return performOrAskWhichRow(
    turn,
    findRowsByName(all, projectName, getProjectName),
    getProjectName,
    action,
  )
}
