import { UiIcon } from '../kit/icons/index.ts'
import './minimal-preview.css'

interface MinimalDashboardPreviewProps {
  mode: 'none' | 'quick_actions'
  /** Name of the dashboard template. */
  label: string
}

const SHORTCUTS = [
  'Create image',
  'Create video',
  'Deep Research',
  'Set Reminder',
  'Read file',
  'Search web',
  'Tutorials',
  'Help Guide',
  'Prompt Library',
]

/**
 * Simplified drawing of a start page without modules, shown if the template's preview image is
 * missing.
 */
export function MinimalDashboardPreview({ mode, label }: MinimalDashboardPreviewProps) {
  return (
    <div className="qv-minimal-preview" role="img" aria-label={`${label} Dashboard preview`}>
      <strong>Welcome to Quorvin</strong>
      <p>
        Your date here
        {mode === 'none' && <UiIcon name="settings" />}
      </p>
      {mode === 'quick_actions' && (
        <div className="qv-minimal-preview-shortcuts">
          <UiIcon name="settings" />
          {SHORTCUTS.map((shortcut) => (
            <span key={shortcut}>{shortcut}</span>
          ))}
        </div>
      )}
    </div>
  )
}
