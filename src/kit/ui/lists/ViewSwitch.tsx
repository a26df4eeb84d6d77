import { LayoutGrid, List } from 'lucide-react'
import { IconButton } from '../controls/IconButton.tsx'
import './view-switch.css'

export type ListView = 'list' | 'grid'

const VIEWS = [
  { value: 'list', label: 'List', icon: <List /> },
  { value: 'grid', label: 'Grid', icon: <LayoutGrid /> },
] as const

interface ViewSwitchProps {
  /** Accessible name of the two buttons, such as "File view". */
  label: string
  view: ListView
  onChange: (view: ListView) => void
}

/** Switches between a list and a grid. */
export const ViewSwitch = ({ label: name, view, onChange }: ViewSwitchProps) => (
  <div className="qv-view-switch" role="group" aria-label={name}>
    {VIEWS.map(({ value, label, icon }) => (
      <IconButton
        key={value}
        icon={icon}
        label={label}
        aria-pressed={view === value}
        onClick={() => onChange(value)}
      />
    ))}
  </div>
)
