import { List as ListIcon } from 'lucide-react'
import { useCallback, useEffect, useRef, useState } from 'react'
import { useActionRunner, useStore } from '../../kit/data/index.ts'
import type { DialogProps } from '../../kit/panels/index.ts'
import {
  Button,
  DialogFooter,
  List,
  ModalDialog,
  Notice,
  Row,
  Skeleton,
} from '../../kit/ui/index.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import { useApp } from '../state/useApp.ts'
import './move-thread.css'

interface ThreadDestination {
  folderId?: number
  projectId?: number
}

/** Dialog for moving a conversation into one of the user's folders or into a shared project. */
export default function MoveThreadDialog({ dialog, onClose }: DialogProps<'move_thread'>) {
  const { chat } = useApp()
  const { run, busy } = useActionRunner()
  const { folders, projects, isLoading, failedLists, retry } = useThreadMoveDestinations()
  const isEmpty = folders.length + projects.length + failedLists.length === 0

  const latestChoice = useRef<ThreadDestination>({})
  const createMoveThreadHandler = (selectedDestination: ThreadDestination) => () => {
    latestChoice.current = selectedDestination
    void run('move', async () => {
      let isMoved = false
      let destination: ThreadDestination | null = null
      // If the user clicks another destination during the request, move the conversation there
      // next.
      while (!sameJsonContent(destination, latestChoice.current)) {
        destination = latestChoice.current
        isMoved = await chat.moveThread(dialog.threadId, destination)
      }
      if (isMoved) onClose()
    })
  }
  return (
    <ModalDialog title="Move Thread" size="small" busy={busy} onClose={onClose}>
      <p>Choose a folder or company project to organize this thread.</p>
      {failedLists.length > 0 && (
        <Notice tone="error" className="qv-move-thread-notice" onRetry={retry} retrying={isLoading}>
          Your {failedLists.join(' and ')} could not be loaded.
        </Notice>
      )}
      <div className="qv-move-thread" aria-busy={busy || undefined}>
        <List>
          <Row
            startContent={<ListIcon />}
            title="Unfiled (remove from folder/project)"
            onOpen={createMoveThreadHandler({})}
          />
        </List>
        {folders.length > 0 && (
          <section>
            <h3>MY FOLDERS</h3>
            <List>
              {folders.map(({ id, folder_name: name, thread_count: count }) => (
                <Row
                  key={id}
                  startContent="folder"
                  title={count === undefined ? name : `${name} (${count})`}
                  onOpen={createMoveThreadHandler({ folderId: id })}
                />
              ))}
            </List>
          </section>
        )}
        {projects.length > 0 && (
          <section>
            <h3>PROJECTS</h3>
            <p>Project conversations are available to that project’s members.</p>
            <List>
              {projects.map(({ id, project_name: name, company_name: company }) => (
                <Row
                  key={id}
                  startContent="building"
                  title={name}
                  note={company}
                  onOpen={createMoveThreadHandler({ projectId: id })}
                />
              ))}
            </List>
          </section>
        )}
        {isEmpty && isLoading && <Skeleton />}
        {isEmpty && !isLoading && (
          <p>No folders or projects yet. Create a folder to organize your threads.</p>
        )}
      </div>
      <DialogFooter>
        <Button disabled={busy} onClick={onClose}>
          Cancel
        </Button>
      </DialogFooter>
    </ModalDialog>
  )
}

/**
 * Returns the folders and projects to which a conversation can be moved, as far as they have
 * loaded. Also reloads both lists.
 */
function useThreadMoveDestinations() {
  const { chat } = useApp()
  const [isLoading, setLoading] = useState(true)
  const loadDestinations = useCallback(
    () => void Promise.all([chat.loadFolders(), chat.loadProjects()]).then(() => setLoading(false)),
    [chat],
  )
  useEffect(loadDestinations, [loadDestinations])
  const retryLoadingDestinations = () => {
    setLoading(true)
    loadDestinations()
  }
  const destinations = useStore(chat, ({ folders, projects }) => ({ folders, projects }))
  const failedLists = useStore(chat, ({ listStatuses: lists, ...state }) =>
    (['folders', 'projects'] as const).filter(
      (name) => lists[name] === 'failed' && state[name].length === 0,
    ),
  )
  return { ...destinations, failedLists, isLoading, retry: retryLoadingDestinations }
}
