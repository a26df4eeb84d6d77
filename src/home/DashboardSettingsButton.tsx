import { IconButton } from '../kit/ui/index.ts'
import './dashboard-settings.css'

interface DashboardSettingsButtonProps {
  onClick: () => void
  /** Adds space before the button, for use at the end of a line of text. */
  isInline?: boolean
}

export const DashboardSettingsButton = ({
  onClick,
  isInline = false,
}: DashboardSettingsButtonProps) => (
  <IconButton
    icon="settings"
    label="Configure Dashboard"
    className={
      isInline ? 'qv-dashboard-settings qv-dashboard-settings-inline' : 'qv-dashboard-settings'
    }
    onClick={onClick}
  />
)
