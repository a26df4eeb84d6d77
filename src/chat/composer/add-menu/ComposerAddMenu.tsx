/*
 * Draws the button that toggles the add menu and keeps the state that must outlive the menu: the
 * open flags and the recent files. The menu pages get callbacks that close the menu before they
 * open something else. The file dialog is rendered beside the popover, not inside it, so it
 * survives the closing of the menu.
 */
import { Plus } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { FilesAttachDialog } from '../../../files/index.ts'
import { IconButton } from '../../../kit/ui/controls/IconButton.tsx'
import { lazyDialog } from '../../../kit/ui/lazyDialog.tsx'
import { Popover } from '../../../kit/ui/layers/Popover.tsx'
import { onAppEvent } from '../../../lib/events.ts'
import { subscribeToWriteRequests } from '../../../lib/http.ts'
import { useChatHost } from '../../useChatState.tsx'
import { useComposerStore } from '../useComposer.ts'
import type { RecentFile } from './recentFiles.ts'
import './add-menu.css'

const AddMenuPages = lazyDialog(() => import('./AddMenuPages.tsx'))

/**
 * One shared array, so that clearing an already empty cache sets the same reference and React can
 * skip the update. A new `[]` for each write request would render the component again.
 */
const NO_FILES: readonly RecentFile[] = []

/** The "+" button with a menu of everything that can be added to a message. */
export function ComposerAddMenu({ onPickFile }: { onPickFile: () => void }) {
  const composer = useComposerStore()
  const host = useChatHost()
  // Kept in state and not in a ref, so that the component renders again with the element and can
  // pass it to the popover as its anchor.
  const [button, setButton] = useState<HTMLButtonElement | null>(null)
  const [isOpen, setOpen] = useState(false)
  const [isChoosingFile, setChoosingFile] = useState(false)
  // Cached here, because the menu is unmounted when it closes.
  const [recentFiles, setRecentFiles] = useState(NO_FILES)

  const closeMenu = () => setOpen(false)
  const showPromptLibrary = () => {
    closeMenu()
    host.showDialog({ name: 'prompt_library', onSelect: composer.selectPrompt })
  }
  // Lets the effect below subscribe once and still use the `host` and `composer` of the latest
  // render.
  const handleOpenLibraryEvent = useEffectEvent(showPromptLibrary)
  // Preload the menu's code, so that the menu opens without a delay.
  useEffect(() => void AddMenuPages.load(), [])
  useEffect(() => onAppEvent('quorvin:open-prompt-library', () => handleOpenLibraryEvent()), [])
  useEffect(() => {
    // Any write request may have changed the user's files.
    const clearRecentFiles = () => setRecentFiles(NO_FILES)
    // Each subscription returns a function that stops it. Both must be called on unmount, or the
    // listeners would stay registered.
    const cleanups = [
      subscribeToWriteRequests(clearRecentFiles),
      onAppEvent('quorvin:resource-changed', clearRecentFiles),
    ]
    return () => cleanups.forEach((stop) => stop())
  }, [])

  return (
    <>
      <IconButton
        ref={setButton}
        icon={<Plus />}
        label="Add or do something"
        className="qv-composer-plus qv-shape-composer-control"
        aria-haspopup="menu"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      />
      {isOpen && (
        <Popover anchor={button} className="qv-menu qv-add-menu" onClose={closeMenu}>
          <AddMenuPages
            onClose={closeMenu}
            onPickFile={onPickFile}
            recentFilesCache={{ recentFiles, setRecentFiles }}
            onShowFiles={() => {
              // Both updates are batched, so the menu disappears in the same render in which the
              // dialog appears.
              closeMenu()
              setChoosingFile(true)
            }}
            onShowPrompts={showPromptLibrary}
          />
        </Popover>
      )}
      {isChoosingFile && (
        <FilesAttachDialog
          onClose={() => setChoosingFile(false)}
          onAttach={(id, title) => {
            setChoosingFile(false)
            composer.attachStoredFile(id, title)
          }}
        />
      )}
    </>
  )
}
