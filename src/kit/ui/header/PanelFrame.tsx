import { useState, type ReactNode } from 'react'
import { classes } from '../classes.ts'
import { Button } from '../controls/Button.tsx'
import { DialogShell } from '../layers/DialogShell.tsx'
import { Toasts } from '../lists/Toasts.tsx'
import { scrollerOf } from '../../page/scroller.ts'
import { usePhoneMark } from '../../page/viewport.ts'
import { ToolPanelHeader, type ToolPanelHeaderProps } from './ToolPanelHeader.tsx'
import { useNewRecord } from './useNewRecord.ts'
import { useScrollPosition } from './useScrollPosition.ts'
import { WayBackContext, type HeadOfRecord } from './WayBack.tsx'
import './panel-frame.css'

interface PanelFrameProps extends ToolPanelHeaderProps {
  title: string
  /** What the whole is called where the title names its subject. */
  label?: string
  isOpen: boolean
  /** It fills the slide panel that holds it; otherwise it draws a dialog of its own. */
  inPanel?: boolean
  /** Stays between the header and what scrolls: tabs, a search. */
  top?: ReactNode
  /** What its body is about, as a text: it begins at the top each time that changes. */
  subject?: string
  /** Where the reader was in each subject, kept by the panel: they find that place again. */
  scrollPositions?: Map<string, number>
  /** There may be nothing to press in its body: that takes the focus itself, so that keys scroll it. */
  bodyTakesFocus?: boolean
  /** Stays below what scrolls. */
  footer?: ReactNode
  /** Makes a new record; on phones only its "+" shows, beside the title. */
  add?: { label: string; onClick: () => void } | undefined
  /** The assistant reads nothing of what stands in it. */
  private?: boolean
  /** The family of tools that it belongs to, which has a look of its own on phones. */
  family?: string
  className?: string
  children: ReactNode
}

/** A whole tool panel: the header that all have, a body that scrolls, and what stays around it. */
export function PanelFrame({
  label,
  isOpen,
  inPanel = true,
  top,
  subject,
  scrollPositions,
  bodyTakesFocus = false,
  footer,
  add,
  private: isPrivate = false,
  family,
  className,
  children,
  actions,
  ...own
}: PanelFrameProps) {
  const [ofRecord, setOfRecord] = useState<HeadOfRecord | null>(null)
  const header = { ...own, ...ofRecord }
  const name = label ?? header.title
  const level = (header.onBack && header.backLabel) ?? ''
  const place = useScrollPosition({ subject, level, places: scrollPositions })
  const newRecord = useNewRecord(place.body, level)
  const panel = (
    <section
      {...usePhoneMark(family)}
      {...place.panel}
      onSubmitCapture={newRecord.onSubmitCapture}
      onScrollCapture={
        scrollPositions &&
        (() => scrollPositions.set(subject ?? '', scrollerOf(place.body.current)?.scrollTop ?? 0))
      }
      className={classes('qv-panel', className)}
      aria-label={name}
      data-panel-private={isPrivate ? '' : undefined}
    >
      <ToolPanelHeader
        {...header}
        actions={
          <>
            {actions}
            {add && (
              <Button
                tone="primary"
                size="small"
                icon="add"
                className="qv-panel-add"
                onClick={() => {
                  newRecord.begin()
                  add.onClick()
                }}
              >
                {add.label}
              </Button>
            )}
          </>
        }
      />
      {top && <div className="qv-panel-top">{top}</div>}
      <div
        ref={place.body}
        className="qv-panel-body"
        {...(bodyTakesFocus && { role: 'group', 'aria-label': header.title, tabIndex: 0 })}
      >
        <WayBackContext value={setOfRecord}>{children}</WayBackContext>
      </div>
      {footer && <footer className="qv-panel-footer">{footer}</footer>}
      <Toasts />
    </section>
  )
  if (inPanel) return panel
  if (!isOpen) return null
  return (
    <DialogShell
      className="qv-panel-dialog qv-shape-container"
      aria-label={name}
      onClose={header.onClose}
    >
      {panel}
    </DialogShell>
  )
}
