import { useMemo, useState } from 'react'
import { createNotesConflictCheck, useVersionedForm, type Checks } from '../../../kit/data/index.ts'
import { emitAppEvent } from '../../../lib/events.ts'
import {
  createProject,
  getProjectDraft,
  saveProject,
  type ProjectDraft,
  type ProjectEditData,
} from './draft.ts'

interface ProjectFormOptions {
  /** Called when all input is saved. Not called if the user has typed more during the save. */
  onSaved: () => void
  /** Called after each save with the project's current values. */
  onChanged: (draft: ProjectDraft) => void
}

/**
 * Form that creates a project, or changes an existing one. If the user keeps typing while a project is
 * created, the form continues as the editor of that project.
 */
export function useProjectForm(data: ProjectEditData, { onSaved, onChanged }: ProjectFormOptions) {
  /** Null until a new project is created. `data.project` stays null even after that. */
  const [id, setId] = useState(data.project?.id ?? null)
  const [wasSaved, setWasSaved] = useState(false)
  const [checkNotesConflict] = useState(createNotesConflictCheck)
  const loadedDraft = useMemo(() => getProjectDraft(data), [data])

  async function createOrSaveProject(
    draft: ProjectDraft,
    initialDraft: ProjectDraft,
    changed: Partial<ProjectDraft>,
  ): Promise<ProjectDraft> {
    setWasSaved(false)
    let savedDraft = draft
    if (id === null) {
      const createdId = await createProject(draft)
      setId(createdId)
      const name = draft.project_name.trim()
      emitAppEvent('quorvin:record-made', { resource: 'projects', id: createdId, name })
    } else {
      savedDraft = await saveProject(id, initialDraft, changed, (latestNotes) =>
        checkNotesConflict(latestNotes, draft.notes, initialDraft.notes),
      )
    }
    setWasSaved(true)
    onChanged(savedDraft)
    return savedDraft
  }

  const { form } = useVersionedForm(loadedDraft, (draft) => draft, createOrSaveProject, {
    // This has to be false even for a new project. Otherwise, the user couldn't type while it is
    // created.
    createsRecord: false,
    onSaved,
    checks: PROJECT_CHECKS,
  })
  return { form, isCreated: id !== null, wasSaved }
}

const PROJECT_CHECKS: Checks<ProjectDraft> = {
  project_name: 'Project name is required.',
  budget: (budget) => Number(budget) < 0 && 'Budget can’t be less than 0.',
  due_date: (due, { start_date: start }) =>
    Boolean(due && start) && String(due) < String(start) && 'Must be on or after the start date.',
}
