import { useId, useState, type MouseEvent, type ReactNode } from 'react'
import { createPortal } from 'react-dom'
import { classes } from '../classes.ts'
import { Button } from '../controls/Button.tsx'
import { IconButton } from '../controls/IconButton.tsx'
import { DialogShell } from '../layers/DialogShell.tsx'
import { pageLayers } from '../../page/layers.ts'
import './help.css'

/** How the button and its dialog are named, for those that styles from outside know. */
const FAMILIES = {
  'assistant-help': { name: (title: string) => `Help: ${title}`, close: 'Close help' },
  'mobile-info': { name: (title: string) => title, close: 'Close information' },
}

export type HelpFamily = keyof typeof FAMILIES

interface HelpTriggerProps {
  icon?: 'help' | 'info'
  /** Stand beside the icon: "Learn more". */
  words?: string
  /** The button's name, where it isn't the heading. */
  label?: string
  title: string
  /** Styles from outside know its parts as `qv-<family>` and `qv-<family>-dialog`. */
  family?: HelpFamily
  children: ReactNode
}

/** A small button that explains what stands beside it, in a dialog. */
export function HelpTrigger({
  icon = 'help',
  words,
  title,
  family,
  label = family ? FAMILIES[family].name(title) : words ? `${words}: ${title}` : title,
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
        <HelpDialog title={title} family={family} onClose={() => setOpen(false)}>
          {children}
        </HelpDialog>
      )}
    </>
  )
}

interface HelpDialogProps extends Pick<HelpTriggerProps, 'title' | 'children'> {
  family: HelpFamily | undefined
  onClose: () => void
}

function HelpDialog(props: HelpDialogProps) {
  const { title, family, onClose, children } = props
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
          label={family ? FAMILIES[family].close : 'Close help'}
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
