import { useState } from 'react'
import { PanelWorkspace } from '../../context/PanelWorkspace.tsx'
import type { GalleryEntry } from '../../gallery/entries.ts'
import { Button } from '../controls/Button.tsx'
import { List, Row } from '../lists/Row.tsx'
import { PanelFrame } from './PanelFrame.tsx'

const LEVELS = [
  { title: 'Customers', records: ['Dana Whitfield', 'Joan Milton', 'Priya Raman'] },
  { title: 'Houses', records: ['Harbor Street', 'Oak Lane'] },
  { title: 'Rooms', records: ['Kitchen', 'Attic'] },
]

interface LevelProps {
  depth: number
  onDepth: (depth: number) => void
}

function Level({ depth, onDepth }: LevelProps) {
  const { title = '', records = [] } = LEVELS[depth] ?? {}
  const above = LEVELS[depth - 1]
  return (
    <PanelFrame
      isOpen
      title={title}
      subject={title}
      onClose={() => {}}
      {...(above && { backLabel: `Back to ${above.title}`, onBack: () => onDepth(depth - 1) })}
    >
      <List>
        {records.map((name) => (
          <Row
            key={name}
            title={name}
            actions={
              LEVELS[depth + 1] && (
                <Button size="small" onClick={() => onDepth(depth + 1)}>
                  Look into
                </Button>
              )
            }
          />
        ))}
      </List>
    </PanelFrame>
  )
}

export default {
  title: 'Levels of a panel',
  examples: {
    'Each with a view of its own': () => {
      const [depth, setDepth] = useState(0)
      return (
        <div className="qv-gallery-panel">
          <PanelWorkspace panel="levels" isOpen>
            <Level key={depth} depth={depth} onDepth={setDepth} />
          </PanelWorkspace>
        </div>
      )
    },
  },
} satisfies GalleryEntry
