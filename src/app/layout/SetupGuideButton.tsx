import { ArrowRight, Rocket } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useStore } from '../../kit/data/index.ts'
import { Button, Popover } from '../../kit/ui/index.ts'
import { sessionStore } from '../../lib/storage.ts'
import { openDashboard } from '../panels/showChatAndNavigate.ts'
import { useApp } from '../state/useApp.ts'
import './setup-guide.css'

const HINT_SEEN = 'qv_guide_tooltip_seen'
const HINT_MS = 6000

/**
 * Button in the header that leads back to the setup. It is removed once the setup is finished or
 * dismissed.
 */
export function SetupGuideButton() {
  const app = useApp()
  const { chat, checklist } = app
  const [button, setButton] = useState<HTMLButtonElement | null>(null)
  const [isOpen, setOpen] = useState(false)
  const [isHintDismissed, setHintDismissed] = useState(() => sessionStore.read(HINT_SEEN) !== null)
  // Hide this button on the start page, which already shows the setup.
  const isAtStart = useStore(
    chat,
    ({ view, threadId, messages, startView }) =>
      view === 'chat' && threadId === null && messages.length === 0 && startView === 'dashboard',
  )
  const dismissHint = () => {
    setHintDismissed(true)
    sessionStore.write(HINT_SEEN, '1')
  }
  const showsHint = !isAtStart && !isHintDismissed
  useEffect(() => {
    if (!showsHint) return undefined
    const timer = setTimeout(dismissHint, HINT_MS)
    return () => clearTimeout(timer)
  }, [showsHint])

  if (isAtStart) return null
  return (
    <div data-setup-guide="">
      <button
        ref={setButton}
        type="button"
        className="qv-setup-button"
        title="Getting Started Guide"
        aria-expanded={isOpen}
        onClick={() => {
          dismissHint()
          setOpen(!isOpen)
        }}
      >
        <Rocket aria-hidden />
        <span>Setup</span>
      </button>
      {showsHint && (
        <Popover anchor={button} takesFocus={false} className="qv-setup-card" onClose={dismissHint}>
          <strong>Getting Started Guide</strong>
          <p>Use this button to return to your setup guide anytime.</p>
          <Button size="small" onClick={dismissHint}>
            Got it
          </Button>
        </Popover>
      )}
      {isOpen && (
        <SetupGuidePopover
          anchor={button}
          onContinue={() => {
            setOpen(false)
            checklist.markRequested()
            openDashboard(app)
          }}
          onClose={() => setOpen(false)}
        />
      )}
    </div>
  )
}

interface SetupGuidePopoverProps {
  anchor: HTMLElement | null
  onContinue: () => void
  onClose: () => void
}

function SetupGuidePopover({ anchor, onContinue, onClose }: SetupGuidePopoverProps) {
  const { checklist } = useApp()
  const { completed, total } = useStore(checklist, ({ status }) => ({
    completed: status?.completed ?? 0,
    total: status?.total ?? 0,
  }))
  return (
    <Popover
      anchor={anchor}
      className="qv-setup-card"
      aria-label="Getting Started"
      onClose={onClose}
    >
      <strong>Getting Started</strong>
      <p>
        {completed}/{total} complete
      </p>
      <progress value={completed} max={total} aria-label="Setup" />
      <Button tone="primary" onClick={onContinue}>
        Continue Setup <ArrowRight aria-hidden />
      </Button>
    </Popover>
  )
}
