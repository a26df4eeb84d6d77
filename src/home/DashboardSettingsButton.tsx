import { IconButton } from '../kit/ui/index.ts'
import './dashboard-settings.css'

interface DashboardSettingsButtonProps {
  onClick: () => void
  /** Shown at the end of a line of text. */
  inline?: boolean
}

export const DashboardSettingsButton = ({
  onClick,
  inline = false,
}: DashboardSettingsButtonProps) => (
  <IconButton
    icon="settings"
    label="Configure Dashboard"
    className={
      inline ? 'qv-dashboard-settings qv-dashboard-settings-inline' : 'qv-dashboard-settings'
    }
    onClick={onClick}
  />
)
