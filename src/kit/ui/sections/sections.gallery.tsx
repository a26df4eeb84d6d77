import { useState } from 'react'
import type { GalleryEntry } from '../../gallery/entries.ts'
import { HINT } from '../../gallery/intro.ts'
import { Button } from '../controls/Button.tsx'
import { TextField } from '../fields/TextField.tsx'
import { ToolHint } from '../intro/ToolHint.tsx'
import { useIsPhone, usePhoneMark } from '../viewport.ts'
import { PlanningActionIcon, PlanningSection } from './planning.tsx'
import {
  CommunicationsSection,
  ExpenseSection,
  PanelSection,
  PeopleSection,
  PhoneHelp,
  PhoneServiceSection,
  PublishingSection,
  SalesSection,
  WorkSection,
} from './presets.tsx'
import { QuietLine } from './QuietLine.tsx'
import { Section } from './Section.tsx'

const PRESETS = {
  'Search & filters': PanelSection,
  'Phone agent': CommunicationsSection,
  'Store overview': SalesSection,
  'Images for this site': PublishingSection,
  'Export receipts': ExpenseSection,
  'Contact details': PeopleSection,
  'Meeting details': WorkSection,
  'Setup help': PhoneServiceSection,
}

export default {
  title: 'Sections',
  examples: {
    'Folded, open, plain': () => (
      <div className="qv-gallery-form">
        <Section title="Details" icon="info" count={4} hint="Address, tax number" figure="$4,280">
          <p>Milton Bakery, 12 Harbor Street</p>
        </Section>
        <Section title="People" icon="person" initiallyOpen>
          <p>Priya Raman, Dana Whitfield</p>
        </Section>
        <Section title="Notes" folds="never">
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
            <Section title="Alerts" icon="bell" request={request}>
              <p>New messages and finished work.</p>
            </Section>
          </Section>
        </div>
      )
    },
    'Projects and plans': () => {
      const phone = useIsPhone()
      return (
        <div className="qv-gallery-form" {...usePhoneMark('planning')}>
          <PlanningSection phone={phone} title="Project totals" initiallyOpen>
            <p>Three active, one on hold</p>
          </PlanningSection>
          <PhoneHelp phone={phone}>
            <p>Totals count the projects that you can see.</p>
          </PhoneHelp>
          <Button>
            <PlanningActionIcon kind="attach" />
            <span className="qv-planning-action-label">Attach a file</span>
          </Button>
        </div>
      )
    },
    'Seldom needed, above a list': () => (
      <QuietLine>
        <ToolHint content={HINT} />
        <PanelSection title="Totals">
          <p>Three active, one on hold</p>
        </PanelSection>
        <Section title="Filters" className="qv-section-quiet">
          <input aria-label="Owner" placeholder="Owner" />
        </Section>
      </QuietLine>
    ),
    'Fold on phones only': () => (
      <div className="qv-gallery-form">
        {Object.entries(PRESETS).map(([title, Preset]) => (
          <Preset key={title} title={title}>
            <input aria-label={title} placeholder={title} />
          </Preset>
        ))}
      </div>
    ),
  },
} satisfies GalleryEntry
