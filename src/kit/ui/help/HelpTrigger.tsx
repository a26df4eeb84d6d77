import { useId, useState, type MouseEvent, type ReactNode } from 'react'
import { createPortal } from 'react-dom'
import { joinClassNames } from '../joinClassNames.ts'
import { Button } from '../controls/Button.tsx'
import { IconButton } from '../controls/IconButton.tsx'
import { DialogShell } from '../layers/DialogShell.tsx'
import { getPageLayerStack } from '../../page/layers.ts'
import './help.css'

/** Accessible names of the help button and of its dialog's close button, for each `variant`. */
const HELP_VARIANTS = {
  'assistant-help': {
    getButtonLabel: (title: string) => `Help: ${title}`,
    closeLabel: 'Close help',
  },
  'mobile-info': { getButtonLabel: (title: string) => title, closeLabel: 'Close information' },
}

export type HelpVariant = keyof typeof HELP_VARIANTS

interface HelpTriggerProps {
  icon?: 'help' | 'info'
  /** Text next to the icon: "Learn more". */
  buttonText?: string
  /** Accessible name of the help button. By default, it is based on the dialog's `title`. */
  label?: string
  title: string
  /**
   * Adds the CSS classes `qv-<variant>` to the button and `qv-<variant>-dialog` to its dialog, for
   * the service's own style sheets.
   */
  variant?: HelpVariant
  children: ReactNode
}

/** A small button that opens a dialog with an explanation of the element next to it. */
export function HelpTrigger({
  icon = 'help',
  buttonText,
  title,
  variant,
  label = getDefaultLabel(title, buttonText, variant),
  children,
}: HelpTriggerProps) {
  const [open, setOpen] = useState(false)
  const handleClick = (event: MouseEvent) => {
    // Don't let the click reach the row or label that contains this button, because it often
    // handles clicks itself.
    event.preventDefault()
    event.stopPropagation()
    setOpen(true)
  }
  const button = {
    icon,
    className: joinClassNames(!buttonText && 'qv-help-trigger', variant && `qv-${variant}`),
    'aria-haspopup': 'dialog',
    'aria-expanded': open,
    onClick: handleClick,
  } as const
  return (
    <>
      {buttonText ? (
        <Button {...button} tone="quiet" size="small" aria-label={label} title={title}>
          {buttonText}
        </Button>
      ) : (
        <IconButton {...button} label={label} />
      )}
      {open && (
        <HelpDialog title={title} variant={variant} onClose={() => setOpen(false)}>
          {children}
        </HelpDialog>
      )}
    </>
  )
}

function getDefaultLabel(title: string, buttonText?: string, variant?: HelpVariant): string {
  if (variant) return HELP_VARIANTS[variant].getButtonLabel(title)
  return buttonText ? `${buttonText}: ${title}` : title
}

interface HelpDialogProps extends Pick<HelpTriggerProps, 'title' | 'children'> {
  variant: HelpVariant | undefined
  onClose: () => void
}

function HelpDialog(props: HelpDialogProps) {
  const { title, variant, onClose, children } = props
  const heading = useId()
  // Render the help outside of the panel, because the assistant reads the panel's text. If another
  // dialog is open, render it there. Look for that dialog only once, because the help itself is the
  // topmost dialog after it has opened.
  const [host] = useState(() => getPageLayerStack().getHostElement())
  return createPortal(
    <DialogShell
      className={joinClassNames(
        'qv-help-dialog qv-shape-container',
        variant && `qv-${variant}-dialog`,
      )}
      aria-labelledby={heading}
      onClose={onClose}
    >
      <header className="qv-help-dialog-heading">
        <h3 id={heading}>{title}</h3>
        <IconButton
          icon="close"
          label={HELP_VARIANTS[variant ?? 'assistant-help'].closeLabel}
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
