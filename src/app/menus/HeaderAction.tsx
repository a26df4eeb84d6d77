import { renderIcon, type IconChoice } from '../../kit/icons/index.ts'

interface HeaderActionProps {
  icon?: IconChoice
  label: string
  title: string
  onClick: () => void
}

/** Small button in the header of a menu section. Narrow screens show only the icon. */
export const HeaderAction = ({ icon, label, title, onClick }: HeaderActionProps) => (
  <button
    type="button"
    className="qv-menu-header-action"
    aria-label={label}
    title={title}
    onClick={onClick}
  >
    {icon && renderIcon(icon)}
    <span className={icon && 'qv-new-label'}>{label}</span>
  </button>
)
