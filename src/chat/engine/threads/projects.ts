import { createLatestRequestTracker } from '../../../lib/requestSequence.ts'
import { toArrayOrEmpty } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import type { ChatState, OpenProject } from '../contract.ts'
import type { Conversation } from '../conversation.ts'
import { sendRequest } from '../service.ts'
import { getRecordOrThrow, readMembers, readProject, readThreads } from './readThreads.ts'

/**
 * Loads the project of the open conversation. If the conversation has none, removes the previous
 * project.
 */
export async function showThreadProject(
  conversation: Conversation,
  projectId: number | null,
  isCurrent: () => boolean,
): Promise<void> {
  const { getState, setState, ports } = conversation
  if (!projectId) return setState(getChangesToCloseProject)
  try {
    const project = await loadProject(projectId)
    if (!isCurrent()) return
    const isNew = getState().project?.project.id !== projectId
    setState({ project })
    if (isNew && !ports.isNarrow() && !getState().sidePanel)
      setState({ sidePanel: 'project_context' })
    void loadProjectFiles(conversation, project)
  } catch (error) {
    if (isCurrent()) console.error('Error loading project:', error)
  }
}

const getChangesToCloseProject = ({ sidePanel }: ChatState): Partial<ChatState> => ({
  project: null,
  sidePanel: sidePanel === 'project_context' ? null : sidePanel,
})

/**
 * Returns a function that reloads the open project after it was changed elsewhere. This updates its
 * page, or the panel next to its conversation.
 */
export function createProjectRefresh({ getState, setState }: Conversation): () => Promise<void> {
  const refreshes = createLatestRequestTracker()
  return async () => {
    const openProject = getState().project
    if (!openProject) return
    const { id } = openProject.project
    const isNewest = refreshes.start()
    try {
      const reloadedProject = await loadProject(id)
      // Keep the files, because `loadProject` doesn't load them.
      const { project: currentProject } = getState()
      if (isNewest() && currentProject?.project.id === id)
        setState({ project: { ...reloadedProject, files: currentProject.files } })
    } catch (error) {
      console.error('Project refresh failed:', error)
    }
  }
}

/** Loads a project without its files, which `loadProjectFiles` adds later. */
export async function loadProject(projectId: number): Promise<OpenProject> {
  const { project, threads, members } = await sendRequest(path`/api/projects/${projectId}`, {
    timeoutMs: 15_000,
  })
  return {
    project: getRecordOrThrow(readProject(project)),
    threads: readThreads(threads),
    members: readMembers(members),
    files: [],
  }
}

export async function loadProjectFiles(
  { getState, setState }: Conversation,
  openProject: OpenProject,
) {
  const { id } = openProject.project
  const { files } = await sendRequest(path`/api/projects/${id}/files`).catch(() => ({ files: [] }))
  const { project: currentProject } = getState()
  if (currentProject?.project.id === id)
    setState({ project: { ...currentProject, files: toArrayOrEmpty(files) } })
}
