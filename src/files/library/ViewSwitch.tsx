import { LayoutGrid, List } from 'lucide-react'
import { IconButton } from '../../kit/ui/index.ts'
import type { FileView } from './useLibrary.ts'

const VIEWS = [
  { value: 'list', label: 'List', icon: <List /> },
  { value: 'grid', label: 'Grid', icon: <LayoutGrid /> },
] as const

interface ViewSwitchProps {
  label?: string
  view: FileView
  onChange: (view: FileView) => void
}

export const ViewSwitch = ({ label: name = 'File view', view, onChange }: ViewSwitchProps) => (
  <div className="qv-files-view" role="group" aria-label={name}>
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
