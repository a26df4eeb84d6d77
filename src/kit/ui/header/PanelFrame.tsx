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
  /** Name of the panel, if the title is the name of a record. */
  label?: string
  isOpen: boolean
  /** The panel is displayed in a slide panel. Otherwise, it renders its own dialog. */
  inPanel?: boolean
  /** Content between the header and the scrolling body, such as tabs or a search field. */
  top?: ReactNode
  /** Identifies what the body shows. When it changes, the body scrolls to the top. */
  subject?: string
  /** The scroll position of each subject, which the panel stores in order to restore it. */
  scrollPositions?: Map<string, number>
  /** Makes the body focusable for scrolling by keyboard, if it may contain no controls. */
  bodyTakesFocus?: boolean
  /** Content below the scrolling body. */
  footer?: ReactNode
  /** Button that creates a record. On phones, it is only a "+" next to the title. */
  add?: { label: string; onClick: () => void } | undefined
  /** The assistant can't read anything in this panel. */
  private?: boolean
  /** The group of tools that the panel belongs to, which has its own styles on phones. */
  family?: string
  className?: string
  children: ReactNode
}

/** A complete tool panel: the common header, a scrolling body, and the content around it. */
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
