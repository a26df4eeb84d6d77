/*
 * Gallery examples of a panel that leads from one list to the next, and of a list that receives
 * new records. In the first, the example holds the depth as state, and `PanelLevelExample` only
 * draws that depth and asks for another one through `onDepth`. In the second, an inline form and a
 * dialog share one form state, and a save adds the name to the jobs in component state, so the
 * added jobs are gone after a remount.
 */
import { useState } from 'react'
import { PanelWorkspace } from '../workspace/PanelWorkspace.tsx'
import type { GalleryEntry } from '../../gallery/entries.ts'
import { useForm } from '../../data/useForm.ts'
import { Button } from '../controls/Button.tsx'
import { EditFormDialog } from '../fields/EditFormDialog.tsx'
import { EditForm } from '../fields/EditForm.tsx'
import { TextField } from '../fields/TextField.tsx'
import { List, Row } from '../lists/Row.tsx'
import { Section } from '../sections/Section.tsx'
import { PanelFrame } from './PanelFrame.tsx'

/**
 * The index is the depth, so the order decides which list leads to which: 0 is "Customers" and 2,
 * the deepest, is "Rooms".
 */
const LEVELS = [
  { title: 'Customers', records: ['Dana Whitfield', 'Joan Milton', 'Priya Raman'] },
  { title: 'Houses', records: ['Harbor Street', 'Oak Lane'] },
  { title: 'Rooms', records: ['Kitchen', 'Attic'] },
]

interface LevelProps {
  depth: number
  onDepth: (depth: number) => void
}

function PanelLevelExample({ depth, onDepth }: LevelProps) {
  // A depth outside of `LEVELS` gives an empty title and no rows instead of an error.
  const { title = '', records = [] } = LEVELS[depth] ?? {}
  // At depth 0 this reads index -1, which is undefined, so the frame gets no back props. At depth
  // 1, the label is "Back to Customers".
  const above = LEVELS[depth - 1]
  return (
    <PanelFrame
      isOpen
      title={title}
      scrollKey={title}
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

const JOBS = Array.from({ length: 30 }, (_, index) => `Job ${index + 1}`)

function ScrollToNewRecordExample() {
  const [jobs, setJobs] = useState(JOBS)
  const [shown, setShown] = useState('')
  // One state for both forms, so that they are never open together. Null means that neither is.
  const [adding, setAdding] = useState<'here' | 'in a dialog' | null>(null)
  const form = useForm(
    { name: '' },
    async (job) => {
      // The new job goes to the end, below the thirty others, so it can be out of view.
      setJobs([...jobs, job.name])
      return job
    },
    { onSaved: () => setAdding(null) },
  )
  const fields = <TextField label="Name" {...form.field('name')} />
  const newJobButton = (
    <Button size="small" onClick={() => setAdding('in a dialog')}>
      New job
    </Button>
  )
  return (
    <PanelFrame isOpen title="Jobs" actions={newJobButton} onClose={() => {}}>
      {adding === 'here' && (
        <EditForm form={form} label="New job" onCancel={() => setAdding(null)}>
          {fields}
        </EditForm>
      )}
      {adding === 'in a dialog' && (
        <EditFormDialog form={form} title="New job" onClose={() => setAdding(null)}>
          {fields}
        </EditFormDialog>
      )}
      <List>
        {jobs.map((job) => (
          <Row
            key={job}
            data-qv-record={job}
            title={job}
            onOpen={() => setShown(shown === job ? '' : job)}
            isExpandable
            below={shown === job && <p>All about {job}</p>}
          />
        ))}
      </List>
      <div>
        <Button onClick={() => setAdding('here')}>Add a job</Button>
      </div>
      <Section title="Old jobs">
        <p>None is older than a year</p>
      </Section>
    </PanelFrame>
  )
}

export default {
  title: 'Levels of a panel',
  examples: {
    'Each with a view of its own': () => {
      // The key on the level below remounts its frame at each change of depth, while the
      // `PanelWorkspace` around it stays mounted.
      const [depth, setDepth] = useState(0)
      return (
        <div className="qv-gallery-panel">
          <PanelWorkspace panel="levels" isOpen>
            <PanelLevelExample key={depth} depth={depth} onDepth={setDepth} />
          </PanelWorkspace>
        </div>
      )
    },
    'What opens comes into view': () => (
      <div className="qv-gallery-panel">
        <PanelWorkspace panel="jobs" isOpen>
          <ScrollToNewRecordExample />
        </PanelWorkspace>
      </div>
    ),
  },
} satisfies GalleryEntry
