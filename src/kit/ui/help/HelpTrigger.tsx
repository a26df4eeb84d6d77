import { useId, useState, type MouseEvent, type ReactNode } from 'react'
import { createPortal } from 'react-dom'
import { IconButton } from '../controls/IconButton.tsx'
import { DialogShell } from '../layers/DialogShell.tsx'
import { pageLayers } from '../layers/layers.ts'
import './help.css'

interface HelpTriggerProps {
  icon?: 'help' | 'info'
  /** The button's name, where it isn't the heading. */
  label?: string
  title: string
  closeLabel?: string
  children: ReactNode
}

/** A small button that explains what stands beside it, in a dialog. */
export function HelpTrigger({
  icon = 'help',
  label,
  title,
  closeLabel,
  children,
}: HelpTriggerProps) {
  const [open, setOpen] = useState(false)
  const show = (event: MouseEvent) => {
    // It often stands in a row or a label that answers clicks itself.
    event.preventDefault()
    event.stopPropagation()
    setOpen(true)
  }
  return (
    <>
      <IconButton
        className="qv-help-button"
        icon={icon}
        label={label ?? title}
        aria-haspopup="dialog"
        aria-expanded={open}
        onClick={show}
      />
      {open && (
        <HelpDialog title={title} closeLabel={closeLabel} onClose={() => setOpen(false)}>
          {children}
        </HelpDialog>
      )}
    </>
  )
}

/** The same, named as help. */
export const AssistantHelp = (props: Pick<HelpTriggerProps, 'title' | 'children'>) => (
  <HelpTrigger {...props} label={`Help: ${props.title}`} />
)

interface HelpDialogProps {
  title: string
  closeLabel: string | undefined
  onClose: () => void
  children: ReactNode
}

function HelpDialog({ title, closeLabel = 'Close help', onClose, children }: HelpDialogProps) {
  const heading = useId()
  // Outside of the panel's own text, which the assistant reads, but inside a dialog that lies over
  // the page. Once open, it is such a dialog itself.
  const [host] = useState(() => pageLayers().host())
  return createPortal(
    <DialogShell
      className="qv-help-dialog qv-shape-container"
      aria-labelledby={heading}
      onClose={onClose}
    >
      <header>
        <h3 id={heading}>{title}</h3>
        <IconButton
          icon="close"
          label={closeLabel}
          onClick={onClose}
          data-qv-focus-first=""
          data-qv-panel-control="close"
          data-qv-shape-preserve=""
        />
      </header>
      <div>{children}</div>
    </DialogShell>,
    host,
  )
}
