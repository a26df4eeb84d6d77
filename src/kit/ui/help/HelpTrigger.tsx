import { useId, useState, type MouseEvent, type ReactNode } from 'react'
import { createPortal } from 'react-dom'
import { classes } from '../classes.ts'
import { Button } from '../controls/Button.tsx'
import { IconButton } from '../controls/IconButton.tsx'
import { DialogShell } from '../layers/DialogShell.tsx'
import { pageLayers } from '../layers/layers.ts'
import './help.css'

interface HelpTriggerProps {
  icon?: 'help' | 'info'
  /** Stand beside the icon: "Learn more". */
  words?: string
  /** The button's name, where it isn't the heading. */
  label?: string
  title: string
  closeLabel?: string
  /** Styles from outside know its parts as `qv-<family>` and `qv-<family>-dialog`. */
  family?: string
  children: ReactNode
}

/** A small button that explains what stands beside it, in a dialog. */
export function HelpTrigger({
  icon = 'help',
  words,
  title,
  label = words ? `${words}: ${title}` : title,
  closeLabel,
  family,
  children,
}: HelpTriggerProps) {
  const [open, setOpen] = useState(false)
  const show = (event: MouseEvent) => {
    // It often stands in a row or a label that answers clicks itself.
    event.preventDefault()
    event.stopPropagation()
    setOpen(true)
  }
  const button = {
    icon,
    className: classes(!words && 'qv-help-trigger', family && `qv-${family}`),
    'aria-haspopup': 'dialog',
    'aria-expanded': open,
    onClick: show,
  } as const
  return (
    <>
      {words ? (
        <Button {...button} tone="quiet" size="small" aria-label={label} title={title}>
          {words}
        </Button>
      ) : (
        <IconButton {...button} label={label} />
      )}
      {open && (
        <HelpDialog
          title={title}
          closeLabel={closeLabel}
          family={family}
          onClose={() => setOpen(false)}
        >
          {children}
        </HelpDialog>
      )}
    </>
  )
}

/** The same, named as help. */
export const AssistantHelp = (props: Pick<HelpTriggerProps, 'title' | 'children'>) => (
  <HelpTrigger {...props} family="assistant-help" label={`Help: ${props.title}`} />
)

interface HelpDialogProps extends Pick<HelpTriggerProps, 'title' | 'children'> {
  closeLabel: string | undefined
  family: string | undefined
  onClose: () => void
}

function HelpDialog(props: HelpDialogProps) {
  const { title, closeLabel = 'Close help', family, onClose, children } = props
  const heading = useId()
  // Outside of the panel's own text, which the assistant reads, but inside a dialog that lies over
  // the page. Once open, it is such a dialog itself.
  const [host] = useState(() => pageLayers().host())
  return createPortal(
    <DialogShell
      className={classes('qv-help-dialog qv-shape-container', family && `qv-${family}-dialog`)}
      aria-labelledby={heading}
      onClose={onClose}
    >
      <header className="qv-help-dialog-heading">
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
      <div className="qv-help-dialog-copy">{children}</div>
    </DialogShell>,
    host,
  )
}
