/*
 * Guides the user from an answer to a saved project note in two steps. First a project is chosen
 * and the service writes a draft for it; then the draft fills the form, which the user can edit
 * and save. Whether a draft exists decides which step is displayed: it replaces the prepare button
 * with the fields and locks the choice of project. Saving creates the note, reloads the project's
 * notes if they are displayed, and shows the confirmation.
 */
import { useState } from 'react'
import { useActionRunner, useForm, useLoad } from '../../../kit/data/index.ts'
import type { DialogProps } from '../../../kit/panels/index.ts'
import {
  alertAfterTyping,
  Button,
  DialogFooter,
  FieldGrid,
  HeaderNote,
  HelpPopover,
  ModalDialog,
  Notice,
  ActionError,
  SelectField,
  Skeleton,
  useIsPhone,
} from '../../../kit/ui/index.ts'
import { findOpenThread } from '../../engine/findOpenThread.ts'
import type { ChatStore } from '../../engine/contract.ts'
import { useChatState, useChatStore } from '../../useChatState.tsx'
import { NoteFields } from './NoteFields.tsx'
import {
  isNoteComplete,
  generateNoteDraft,
  createNote,
  useReloadDisplayedNotes,
  type NoteDraft,
  type NoteText,
} from './notes.ts'

/**
 * Kept outside the component so that the form gets the same object on each render until there is a
 * draft.
 */
const NO_TEXT: NoteText = { title: '', note: '' }

/**
 * Turns an answer into a project note. The assistant writes a draft, which the user reviews. Only
 * its own buttons close the dialog, to avoid losing edits by accident.
 */
export default function ProjectNoteDialog({ dialog, onClose }: DialogProps<'project_note'>) {
  const isPhone = useIsPhone()
  // Null until the service has written a draft. Besides the text, it holds the project and the
  // token that createNote needs.
  const [draft, setDraft] = useState<NoteDraft | null>(null)
  const { projects, projectsStatus, projectId, selectProject, retry } = useProjectChoice()
  // Hooks can't be skipped, so 0 is passed while there is no project. This call doesn't load
  // anything by itself.
  const reloadDisplayedNotes = useReloadDisplayedNotes(projectId ?? 0)
  const action = useActionRunner()
  const form = useForm<NoteText>(
    draft ?? NO_TEXT,
    async (text) => {
      // The button to save only appears once there is a draft.
      if (!draft) return text
      // The order matters: the edited title and note replace those of the draft, while the project
      // and token still come from the draft. The note thus goes to the project for which the draft
      // was requested.
      const confirmation = await createNote({ ...draft, ...text })
      await reloadDisplayedNotes()
      alertAfterTyping(confirmation)
      return text
    },
    { createsRecord: true, onSaved: onClose },
  )
  // Preparing and saving block the same controls, so neither can be started while the other is
  // running.
  const busy = action.busy || form.saving
  // Used by the Cancel button. After a successful save, the form calls onClose directly, as there
  // is nothing left to discard.
  const discardNoteAndClose = () => {
    form.discard()
    onClose()
  }

  const generateProjectNoteDraft = () =>
    action.run('prepare', async () => {
      // The draft is set only after the request has succeeded. If it fails, the draft stays null,
      // so the prepare button remains for another attempt.
      if (projectId) setDraft(await generateNoteDraft(projectId, dialog.assistantMessageId))
    })
  const explanation =
    'Quorvin will summarize the exact user request and this answer. Review the draft before saving.'
  return (
    <ModalDialog
      title="Add as Project Note"
      note={<HeaderNote>{explanation}</HeaderNote>}
      toolGroup="planning"
      closeLabel="Close project note dialog"
      closesBy="buttons"
      form={form}
      busy={busy}
      onClose={onClose}
    >
      <FieldGrid>
        {isPhone && (
          <HelpPopover expandsInPlace title="How notes are prepared">
            {explanation}
          </HelpPopover>
        )}
        {projectsStatus === 'loading' && <Skeleton shape="text" />}
        {projectsStatus === 'none' && (
          <Notice>
            You do not have an assigned project available for this note. Ask an administrator to
            assign you to the project first.
          </Notice>
        )}
        {projectsStatus === 'loaded' && (
          <SelectField
            label="Project"
            assistantFieldName="projectId"
            value={String(projectId)}
            options={projects.map(({ id, project_name: name, company_name: company }) => ({
              value: String(id),
              label: company ? `${name} — ${company}` : name,
            }))}
            disabled={busy || draft !== null}
            onChange={(id) => selectProject(Number(id))}
          />
        )}
        {projectsStatus === 'loaded' && !draft && (
          <Button
            tone="primary"
            busy={busy}
            onClick={generateProjectNoteDraft}
            data-qv-focus-first=""
          >
            {busy ? 'Quorvin is preparing the note…' : 'Prepare note with Quorvin'}
          </Button>
        )}
        {draft && (
          <NoteFields
            form={form}
            rows={9}
            fields={{ title: 'title', note: 'note' }}
            help="Saving shares this summary with members of the selected project. It does not automatically share the source conversation."
          />
        )}
      </FieldGrid>
      <DialogFooter>
        {projectsStatus === 'failed' && (
          <Notice tone="error" onRetry={retry}>
            Your projects could not be loaded.
          </Notice>
        )}
        <ActionError>{action.error ?? form.error}</ActionError>
        <Button disabled={busy} onClick={discardNoteAndClose}>
          Cancel
        </Button>
        {draft && (
          <Button
            tone="primary"
            busy={busy}
            disabled={!isNoteComplete(form.values)}
            onClick={() => void form.submit()}
          >
            {form.saving ? 'Saving…' : 'Save Project Note'}
          </Button>
        )}
      </DialogFooter>
    </ModalDialog>
  )
}

/**
 * Loads the user's projects to choose from. Preselects the displayed project, or the project of the
 * open conversation.
 */
function useProjectChoice() {
  const chat = useChatStore()
  const projects = useChatState((state) => state.projects)
  const hasFailed = useChatState((state) => state.listStatuses.projects === 'failed')
  const { refreshing, reload } = useLoad(['projects'], () => chat.loadProjects())
  // The function runs on the first render only. Opening another conversation later doesn't change
  // the selection.
  const [selectedId, setSelectedId] = useState(() => getCurrentProjectId(chat))
  const isSelectedAvailable = projects.some(({ id }) => id === selectedId)
  // Projects that are already there take precedence over a running or failed reload. With three
  // known projects and a failed reload, the status is "loaded" and the user can go on. "none"
  // therefore means an empty list without a known failure.
  const getStatus = () => {
    if (projects.length > 0) return 'loaded'
    if (refreshing) return 'loading'
    return hasFailed ? 'failed' : 'none'
  }
  // The selection counts only if it is among the loaded projects. With 7 selected but only 3 and 5
  // available, projectId is 3; without any projects, it is undefined.
  return {
    projects,
    projectsStatus: getStatus(),
    projectId: isSelectedAvailable ? selectedId : projects[0]?.id,
    selectProject: setSelectedId,
    retry: () => void reload(),
  }
}

/**
 * The displayed project comes first, then that of the open conversation. The result may be missing
 * or not be in the user's list, which useProjectChoice handles.
 */
const getCurrentProjectId = (chat: ChatStore): number | null | undefined =>
  chat.getState().project?.project.id ?? findOpenThread(chat)?.project_id
