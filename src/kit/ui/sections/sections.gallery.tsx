import { useState } from 'react'
import type { GalleryEntry } from '../../gallery/entries.ts'
import { HINT } from '../../gallery/intro.ts'
import { Button } from '../controls/Button.tsx'
import { TextField } from '../fields/TextField.tsx'
import { ToolHint } from '../intro/ToolHint.tsx'
import { SecondarySections } from './SecondarySections.tsx'
import { Section } from './Section.tsx'

const FAMILIES = {
  'Search & filters': 'pf',
  'Phone agent': 'comm',
  'Store overview': 'sales',
  'Images for this site': 'pub',
  'Export receipts': 'expense',
  'Contact details': 'people',
  'Meeting details': 'work',
  'Setup help': 'phone-service',
}

export default {
  title: 'Sections',
  examples: {
    'Folded, open, plain': () => (
      <div className="qv-gallery-form">
        <Section
          title="Details"
          icon="info"
          count={4}
          hint="Address, tax number"
          endContent="$4,280"
        >
          <p>Milton Bakery, 12 Harbor Street</p>
        </Section>
        <Section title="People" icon="person" initiallyOpen>
          <p>Priya Raman, Dana Whitfield</p>
        </Section>
        <Section title="Notes" collapsible="never">
          <p>Gutters first, the roof in spring.</p>
        </Section>
      </div>
    ),
    'Opens for a wrong field': () => {
      const [tax, setTax] = useState('')
      return (
        <form className="qv-gallery-form" onSubmit={(event) => event.preventDefault()}>
          <Section title="Invoices" hint="Tax number missing">
            <TextField label="Tax number" value={tax} onChange={setTax} required />
          </Section>
          <Button type="submit">Save company</Button>
        </form>
      )
    },
    'Opened from elsewhere': () => {
      const [request, setRequest] = useState(0)
      return (
        <div className="qv-gallery-form">
          <Button onClick={() => setRequest(request + 1)}>Show the alerts</Button>
          <Section title="Settings" icon="settings">
            <Section title="Alerts" icon="bell" openSignal={request}>
              <p>New messages and finished work.</p>
            </Section>
          </Section>
        </div>
      )
    },
    'Seldom needed, above a list': () => (
      <SecondarySections>
        <ToolHint content={HINT} />
        <Section title="Totals" isCollapsedOnPhone toolGroup="pf">
          <p>Three active, one on hold</p>
        </Section>
        <Section title="Filters" className="qv-section-quiet">
          <input aria-label="Owner" placeholder="Owner" />
        </Section>
      </SecondarySections>
    ),
    'Fold on phones only': () => (
      <div className="qv-gallery-form">
        {Object.entries(FAMILIES).map(([title, family]) => (
          <Section key={title} isCollapsedOnPhone toolGroup={family} title={title}>
            <input aria-label={title} placeholder={title} />
          </Section>
        ))}
      </div>
    ),
  },
} satisfies GalleryEntry
