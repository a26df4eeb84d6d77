import { useState, type ReactNode } from 'react'
import { joinClassNames } from '../joinClassNames.ts'
import { Button } from '../controls/Button.tsx'
import { DialogShell } from '../layers/DialogShell.tsx'
import { Toasts } from '../lists/Toasts.tsx'
import { usePhoneStylingAttribute } from '../../page/viewport.ts'
import { ToolPanelHeader, type ToolPanelHeaderProps } from './ToolPanelHeader.tsx'
import { useScrollToNewRecord } from './useScrollToNewRecord.ts'
import { useRestoredPanelScrollPosition } from './useRestoredPanelScrollPosition.ts'
import { SetBackLinkContext, type BackLink } from './PanelBackLink.tsx'
import './panel-frame.css'

interface PanelFrameProps extends ToolPanelHeaderProps {
  title: string
  /** Name of the panel, if the title is the name of a record. */
  label?: string
  isOpen: boolean
  /** Whether the panel is displayed in a slide panel. Otherwise, it renders its own dialog. */
  inPanel?: boolean
  /** Content between the header and the scrolling body, such as tabs or a search field. */
  subheader?: ReactNode
  /** Identifies what the body shows. When it changes, the body scrolls to the top. */
  scrollKey?: string
  /**
   * The scroll position for each `scrollKey`. Pass a map that outlives this component to restore
   * them.
   */
  scrollPositions?: Map<string, number>
  /**
   * Makes the panel's body focusable, so that it can be scrolled by keyboard. Set this if the body
   * may contain no controls.
   */
  bodyTakesFocus?: boolean
  /** Content below the scrolling body. */
  footer?: ReactNode
  /** Button that creates a record. On phones, it is only a "+" next to the title. */
  addButton?: { label: string; onClick: () => void } | undefined
  /** Whether the panel's content is hidden from the assistant. */
  private?: boolean
  /** The group of tools that the panel belongs to, which has its own styles on phones. */
  toolGroup?: string
  className?: string
  children: ReactNode
}

/**
 * A complete tool panel: the common header, a scrolling body, and optional content above and below
 * the body.
 */
export function PanelFrame({
  label,
  isOpen,
  inPanel = true,
  subheader,
  scrollKey,
  scrollPositions,
  bodyTakesFocus = false,
  footer,
  addButton,
  private: isPrivate = false,
  toolGroup,
  className,
  children,
  actions,
  ...ownHeaderProps
}: PanelFrameProps) {
  /** Set by a `PanelBackLink` in the panel's content. */
  const [nestedBackLink, setNestedBackLink] = useState<BackLink | null>(null)
  const headerProps = { ...ownHeaderProps, ...nestedBackLink }
  const name = label ?? headerProps.title
  // The text of the back link differs between a list, its records and their parts, so it identifies
  // the level.
  const level = (headerProps.onBack && headerProps.backLabel) ?? ''
  const { body, panelHandlers } = useRestoredPanelScrollPosition({
    scrollKey,
    level,
    storedPositions: scrollPositions,
  })
  const newRecordScroll = useScrollToNewRecord(body, level)
  const panelElement = (
    <section
      {...usePhoneStylingAttribute(toolGroup)}
      {...panelHandlers}
      onSubmitCapture={newRecordScroll.onSubmitCapture}
      className={joinClassNames('qv-panel', className)}
      aria-label={name}
      data-panel-private={isPrivate ? '' : undefined}
    >
      <ToolPanelHeader
        {...headerProps}
        actions={
          <>
            {actions}
            {addButton && (
              <Button
                tone="primary"
                size="small"
                icon="add"
                className="qv-panel-add"
                onClick={() => {
                  newRecordScroll.rememberExistingRecords()
                  addButton.onClick()
                }}
              >
                {addButton.label}
              </Button>
            )}
          </>
        }
      />
      {subheader && <div className="qv-panel-top">{subheader}</div>}
      <div
        ref={body}
        className="qv-panel-body"
        {...(bodyTakesFocus && { role: 'group', 'aria-label': headerProps.title, tabIndex: 0 })}
      >
        <SetBackLinkContext value={setNestedBackLink}>{children}</SetBackLinkContext>
      </div>
      {footer && <footer className="qv-panel-footer">{footer}</footer>}
      <Toasts />
    </section>
  )
  if (inPanel) return panelElement
  if (!isOpen) return null
  return (
    <DialogShell
      className="qv-panel-dialog qv-shape-container"
      aria-label={name}
      onClose={headerProps.onClose}
    >
      {panelElement}
    </DialogShell>
  )
}
