/*
 * Gallery example of one `PanelFrame` with header, tabs, rows and footer filled in together. The
 * selected tab is the only state: `PanelTabs` receives it and reports a change through `setTab`,
 * while the list below stays the same for each tab. The other handlers are empty, so refreshing,
 * closing or going back changes nothing here.
 */
import { useState } from 'react'
import type { GalleryEntry } from '../../gallery/entries.ts'
import { Button } from '../controls/Button.tsx'
import { IconButton } from '../controls/IconButton.tsx'
import { Menu } from '../layers/Menu.tsx'
import { List, Row } from '../lists/Row.tsx'
import { PanelFrame } from './PanelFrame.tsx'
import { PanelTabs } from './PanelTabs.tsx'

/**
 * Only the first tab has a count, which equals the number of rows in the example. It is written by
 * hand, so it doesn't follow when rows are added.
 */
const TABS = [
  { value: 'open', label: 'Open', count: 3 },
  { value: 'sent', label: 'Sent' },
  { value: 'won', label: 'Accepted' },
  { value: 'lost', label: 'Declined' },
  { value: 'all', label: 'All quotes and estimates' },
]

/**
 * `satisfies` checks the shape of the entry but keeps its own, more exact type.
 */
export default {
  title: 'Panel',
  examples: {
    'Header, tabs, rows': () => {
      // This is the `value` of a tab, not its label, so renaming the first entry of `TABS` means
      // changing it here, too.
      const [tab, setTab] = useState('open')
      return (
        <div className="qv-gallery-panel">
          <PanelFrame
            isOpen
            icon="clipboard"
            title="Quotes"
            note="Three are waiting"
            noteLabel="Quote totals"
            actions={<Button size="small">Export</Button>}
            addButton={{ label: 'New quote', onClick: () => {} }}
            onRefresh={() => {}}
            onClose={() => {}}
            backLabel="Back to Company Manager"
            onBack={() => {}}
            subheader={<PanelTabs label="Quotes" value={tab} onChange={setTab} options={TABS} />}
            footer="Prices without tax"
          >
            <List>
              <Row
                title="Harbor Street roof"
                note="Sent on December 12"
                endContent="$11,900"
                onOpen={() => {}}
                actions={
                  <>
                    <IconButton icon="edit" label="Edit Harbor Street roof" />
                    <Menu
                      label="More for Harbor Street roof"
                      items={[
                        { label: 'Send again', icon: 'mail', onSelect: () => {} },
                        { label: 'Download', icon: 'download', onSelect: () => {} },
                        'line',
                        { label: 'Delete', icon: 'delete', tone: 'danger', onSelect: () => {} },
                      ]}
                    />
                  </>
                }
              />
              <Row title="Milton Bakery gutters" note="Sent on December 15" endContent="$4,280" />
              <Row
                title="Oak Lane repair"
                note="Sent on December 18"
                endContent="$2,240"
                selected
              />
            </List>
          </PanelFrame>
        </div>
      )
    },
  },
} satisfies GalleryEntry
