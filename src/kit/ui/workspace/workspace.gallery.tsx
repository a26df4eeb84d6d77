import { useState } from 'react'
import { useForm, useLoad } from '../../data/index.ts'
import type { GalleryEntry } from '../../gallery/entries.ts'
import { Button, CheckboxField, List, Row, TextField } from '../index.ts'
import { buildPanelContext, emitResourceChanged, usePanelAdapter } from '../../context/index.ts'
import { PanelWorkspace } from './PanelWorkspace.tsx'

/**
 * Simulates the data of the service, which a colleague can change. An event then notifies the
 * panel.
 */
const source = {
  titles: ['Roof inspection, Harbor Street', 'Gutters for Milton Bakery'],
  isDown: false,
}

async function loadAppointmentTitles(): Promise<string[]> {
  if (source.isDown) throw new Error('No connection')
  return [...source.titles]
}

function RefreshedListExample() {
  const list = useLoad(['appointments'], loadAppointmentTitles, { reloadOn: ['calendar'] })
  const titles = list.data ?? []
  // A form that demonstrates that the panel isn't refreshed while there is unsaved input.
  const form = useForm({ title: '' }, ({ title }) => {
    source.titles.push(title)
    return { title: '' }
  })

  usePanelAdapter({
    view: 'week',
    loading: list.loading,
    observation: {
      kind: 'calendar',
      label: 'This week',
      total: titles.length,
      coverage: 'All appointments of the week.',
      records: titles.map((title) => ({ title })),
    },
  })

  return (
    <>
      <List aria-label="Appointments">
        {titles.map((title) => (
          <Row key={title} title={title} />
        ))}
      </List>
      <TextField label="New appointment" {...form.field('title')} />
      <Button onClick={list.reload}>Refresh</Button>
    </>
  )
}

function CalendarPanel() {
  const [isDown, setIsDown] = useState(false)
  const [seen, setSeen] = useState('')

  function setServiceDown(isNowDown: boolean) {
    source.isDown = isNowDown
    setIsDown(isNowDown)
  }

  function simulateAppointmentByColleague() {
    source.titles = [...source.titles, `Call number ${source.titles.length - 1}`]
    emitResourceChanged(['calendar'], { type: 'resource_changed' })
  }

  function showPanelContext() {
    const { panels } = JSON.parse(buildPanelContext(12).context) as { panels: unknown }
    setSeen(JSON.stringify(panels, null, 2))
  }

  return (
    <>
      <PanelWorkspace panel="calendar" isOpen>
        <RefreshedListExample />
      </PanelWorkspace>
      <CheckboxField label="The service is down" value={isDown} onChange={setServiceDown} />
      <Button onClick={simulateAppointmentByColleague}>A colleague adds one</Button>{' '}
      <Button onClick={showPanelContext}>What the assistant sees</Button>
      {seen && <pre>{seen}</pre>}
    </>
  )
}

const vans = ['Big van', 'Small van']

function HiddenPanelListExample() {
  const list = useLoad(['vans'], async () => [...vans], { reloadOn: ['projects'] })
  return (
    <List aria-label="Vans">
      {list.data?.map((van) => (
        <Row key={van} title={van} />
      ))}
    </List>
  )
}

/**
 * Demonstrates a panel that stays mounted while it is hidden, like one to which the user can go
 * back.
 */
function HiddenPanelRefreshExample() {
  const [isOpen, setOpen] = useState(true)
  function simulateRecordChange() {
    vans.push(`Van ${vans.length + 1}`)
    emitResourceChanged(['projects'])
  }
  return (
    <>
      <PanelWorkspace panel="projects" isOpen={isOpen}>
        <HiddenPanelListExample />
      </PanelWorkspace>
      <CheckboxField label="The panel is open" value={isOpen} onChange={setOpen} />
      <Button onClick={simulateRecordChange}>A colleague buys a van</Button>
    </>
  )
}

export default {
  title: 'Panel workspace',
  examples: {
    'A panel that stays current': CalendarPanel,
    'A panel that waits out of sight': HiddenPanelRefreshExample,
  },
} satisfies GalleryEntry
