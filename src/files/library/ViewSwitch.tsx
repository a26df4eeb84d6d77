import { LayoutGrid, List } from 'lucide-react'
import { IconButton } from '../../kit/ui/index.ts'
import type { Library } from './useLibrary.ts'

const VIEWS = [
  { value: 'list', label: 'List', icon: <List /> },
  { value: 'grid', label: 'Grid', icon: <LayoutGrid /> },
] as const

export const ViewSwitch = ({ library }: { library: Library }) => (
  <div className="qv-files-view" role="group" aria-label="File view">
    {VIEWS.map(({ value, label, icon }) => (
      <IconButton
        key={value}
        icon={icon}
        label={label}
        aria-pressed={library.view === value}
        onClick={() => library.changeView(value)}
      />
    ))}
  </div>
)
