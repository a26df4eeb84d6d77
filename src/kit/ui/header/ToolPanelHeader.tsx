import { use, type ReactNode } from 'react'
import { usePanelFeedback } from '../../data/panelFeedback.ts'
import { renderIcon, UiIcon, type IconChoice } from '../../icons/index.ts'
import { joinClassNames } from '../joinClassNames.ts'
import { IconButton } from '../controls/IconButton.tsx'
import { HeaderNote } from './HeaderNote.tsx'
import { PanelHeader } from './PanelHeader.tsx'
import { PanelHeadingContext } from './panelHeading.ts'
import './tool-panel-header.css'

export interface ToolPanelHeaderProps {
  icon?: IconChoice | undefined
  /** A few words above the title, such as the type or the status of a record. */
  eyebrow?: ReactNode
  title: ReactNode
  /**
   * Text below the title. On phones, it is displayed behind a button with the name `noteLabel`, or
   * not at all without a `noteLabel`. On larger screens, `noteLabel` reserves space for a note that
   * is still undefined. An empty note ('') takes no space.
   */
  note?: ReactNode
  noteLabel?: string | undefined
  /** The panel's own buttons, before those that all panels have. */
  actions?: ReactNode
  onRefresh?: (() => void) | undefined
  refreshing?: boolean
  refreshLabel?: string
  onClose: () => void
  closeLabel?: string
  closeTitle?: string
  /** Disables "×", because something that is in progress must not be interrupted. */
  closeDisabled?: boolean
  /**
   * Text of the back link, which says where the panel was opened from. The app provides it together
   * with `onBack`.
   */
  backLabel?: string | undefined
  onBack?: (() => void) | undefined
  /** Disables the back link while an action for the record is running. */
  backDisabled?: boolean
  className?: string | undefined
}

export function ToolPanelHeader({
  icon,
  eyebrow,
  title,
  note,
  noteLabel,
  actions,
  onRefresh,
  refreshing = false,
  refreshLabel = 'Refresh',
  onClose,
  closeLabel = 'Close panel',
  closeTitle = 'Close',
  closeDisabled = false,
  backLabel,
  onBack,
  backDisabled = false,
  className,
}: ToolPanelHeaderProps) {
  const { clearErrors } = usePanelFeedback()
  const heading = use(PanelHeadingContext)
  const hasNoteOrSpaceForIt = note || (noteLabel && note !== '')
  function clearErrorsAndGoBack() {
    clearErrors()
    onBack?.()
  }
  return (
    <>
      {backLabel && onBack && (
        // Render a new back button for each level of the panel. Otherwise, the button would keep
        // the focus, and the next Enter would leave another level.
        <button
          key={backLabel}
          type="button"
          className="qv-tool-back"
          disabled={backDisabled}
          onClick={clearErrorsAndGoBack}
        >
          <UiIcon name="back" />
          {backLabel}
        </button>
      )}
      <PanelHeader
        className={joinClassNames('qv-tool-header', className)}
        data-qv-panel-header=""
        data-qv-panel-controls=""
        data-qv-header-identity={icon ? '' : undefined}
      >
        {icon && (
          <span className="qv-tool-icon" data-qv-header-icon-wrap="" aria-hidden="true">
            {renderIcon(icon)}
          </span>
        )}
        <div className="qv-tool-title">
          {eyebrow && <div className="qv-tool-eyebrow">{eyebrow}</div>}
          {/* If the title is truncated, the tooltip shows all of it. */}
          <h2 id={heading} title={typeof title === 'string' ? title : undefined}>
            {title}
          </h2>
          {hasNoteOrSpaceForIt && (
            <HeaderNote isShownOnPhone={noteLabel !== undefined} label={noteLabel}>
              {note || null}
            </HeaderNote>
          )}
        </div>
        <div className="qv-header-actions" data-qv-panel-controls="">
          {actions}
          {onRefresh && (
            <IconButton
              icon="refresh"
              label={refreshLabel}
              busy={refreshing}
              onClick={onRefresh}
              data-qv-header-action=""
              data-qv-panel-control="refresh"
              data-qv-shape-preserve=""
            />
          )}
          <IconButton
            icon="close"
            label={closeLabel}
            title={closeTitle}
            disabled={closeDisabled}
            onClick={onClose}
            data-qv-header-action=""
            data-qv-panel-control="close"
            data-qv-shape-preserve=""
          />
        </div>
      </PanelHeader>
    </>
  )
}
