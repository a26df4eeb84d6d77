/*
 * Demonstrates a calendar panel whose list follows changes made outside it. A button changes the
 * module-level `source` and announces the change for 'calendar'; the panel's adapter names that
 * resource and supplies the function that loads the titles again. Text in the input marks the
 * panel as dirty, and a second button prints what the assistant is told.
 */
import { useState } from 'react'
import type { GalleryEntry } from '../gallery/entries.ts'
import { buildPanelContext, emitResourceChanged, PanelWorkspace, usePanelAdapter } from './index.ts'

/** The appointments as a colleague sees them: news reaches the panel by an announcement. */
const source = {
  titles: ['Roof inspection, Harbor Street', 'Gutters for Milton Bakery'],
  isDown: false,
}

/**
 * Rejects while `source.isDown` is set, so the adapter's reload ends before `setTitles` and the
 * old list stays.
 */
async function load(): Promise<string[]> {
  if (source.isDown) throw new Error('No connection')
  return [...source.titles]
}

function Appointments() {
  const [titles, setTitles] = useState(source.titles)
  const [draft, setDraft] = useState('')

  usePanelAdapter(
    {
      view: 'week',
      dirty: draft !== '',
      observation: {
        kind: 'calendar',
        label: 'This week',
        total: titles.length,
        coverage: 'All appointments of the week.',
        records: titles.map((title) => ({ title })),
      },
    },
    ['calendar'],
    async (isStillValid) => {
      const latest = await load()
      // The reload may have become outdated during the await, so check before touching the state;
      // false reports that nothing was applied.
      if (!isStillValid()) return false
      setTitles(latest)
    },
  )

  return (
    <>
      <h3>This week</h3>
      <ul aria-label="Appointments">
        {titles.map((title) => (
          <li key={title}>{title}</li>
        ))}
      </ul>
      <label>
        New appointment{' '}
        <input
          data-panel-field="title"
          value={draft}
          onChange={({ target }) => setDraft(target.value)}
        />
      </label>
    </>
  )
}

function Example() {
  const [isDown, setIsDown] = useState(false)
  const [seen, setSeen] = useState('')

  function addElsewhere() {
    // The checkbox takes effect only here: ticking it alone leaves `load` working until the next
    // addition.
    source.isDown = isDown
    // Numbers start at 1: two initial titles give 2 - 1. The growing length keeps the titles
    // unique, which their use as React keys requires.
    source.titles = [...source.titles, `Call number ${source.titles.length - 1}`]
    emitResourceChanged(['calendar'], { type: 'resource_changed' })
  }

  function look() {
    const { panels } = JSON.parse(buildPanelContext(12).context) as { panels: unknown }
    setSeen(JSON.stringify(panels, null, 2))
  }

  return (
    <>
      <PanelWorkspace panel="calendar" isOpen>
        <Appointments />
      </PanelWorkspace>
      <p>
        <button onClick={addElsewhere}>A colleague adds one</button>{' '}
        <label>
          <input
            type="checkbox"
            checked={isDown}
            onChange={({ target }) => setIsDown(target.checked)}
          />{' '}
          The service is down
        </label>{' '}
        <button onClick={look}>What the assistant sees</button>
      </p>
      {seen && <pre>{seen}</pre>}
    </>
  )
}

export default {
  title: 'Panel workspace',
  examples: { 'A panel that stays current': Example },
} satisfies GalleryEntry
