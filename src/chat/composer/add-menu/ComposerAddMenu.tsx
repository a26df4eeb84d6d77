import { Plus } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { FilesAttachDialog } from '../../../files/index.ts'
import { IconButton } from '../../../kit/ui/controls/IconButton.tsx'
import { lazyDialog } from '../../../kit/ui/lazyDialog.tsx'
import { Popover } from '../../../kit/ui/layers/Popover.tsx'
import { listen } from '../../../lib/events.ts'
import { onWrite } from '../../../lib/http.ts'
import { useChatHost } from '../../useChat.tsx'
import { useComposerStore } from '../useComposer.ts'
import type { RecentFile } from './recentFiles.ts'
import './add-menu.css'

const AddMenuPages = lazyDialog(() => import('./AddMenuPages.tsx'))

const NONE: readonly RecentFile[] = []

/** The "+" button with a menu of everything that can be added to a message. */
export function ComposerAddMenu({ onPickFile }: { onPickFile: () => void }) {
  const composer = useComposerStore()
  const host = useChatHost()
  const [button, setButton] = useState<HTMLButtonElement | null>(null)
  const [isOpen, setOpen] = useState(false)
  const [choosesFile, setChoosesFile] = useState(false)
  const [known, keep] = useState(NONE)

  const close = () => setOpen(false)
  const showPrompts = () => {
    close()
    host.show({ name: 'prompt_library', onSelect: composer.selectPrompt })
  }
  const hearRequest = useEffectEvent(showPrompts)
  useEffect(() => void AddMenuPages.load(), [])
  useEffect(() => listen('quorvin:open-prompt-library', () => hearRequest()), [])
  useEffect(() => {
    const forget = () => keep(NONE)
    const stops = [onWrite(forget), listen('quorvin:resource-changed', forget)]
    return () => stops.forEach((stop) => stop())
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
        <Popover anchor={button} className="qv-menu qv-add-menu" onClose={close}>
          <AddMenuPages
            onClose={close}
            onPickFile={onPickFile}
            recent={{ known, keep }}
            onShowFiles={() => {
              close()
              setChoosesFile(true)
            }}
            onShowPrompts={showPrompts}
          />
        </Popover>
      )}
      {choosesFile && (
        <FilesAttachDialog
          onClose={() => setChoosesFile(false)}
          onAttach={(id, title) => {
            setChoosesFile(false)
            composer.attachStoredFile(id, title)
          }}
        />
      )}
    </>
  )
}
