/*
 * The default export maps example names to functions that return list components filled with fixed
 * sample data. Where an example has to react to a press or to typing, it holds the value in its
 * own `useState` and passes value and setter down, so the components are controlled from here.
 * These functions call hooks and therefore have to run while React renders. No state passes from
 * one example to another. Handlers change local state or do nothing, and nothing is loaded or
 * saved.
 */
import { useState } from 'react'
import type { GalleryEntry } from '../../gallery/entries.ts'
import { Badge } from '../controls/Badge.tsx'
import { Button } from '../controls/Button.tsx'
import { IconButton } from '../controls/IconButton.tsx'
import { SearchField } from '../fields/SearchField.tsx'
import { Select } from '../fields/Select.tsx'
import { EmptyPicture } from './EmptyPicture.tsx'
import { EmptyState } from './EmptyState.tsx'
import { DetailList } from './DetailList.tsx'
import { ListFilters } from './ListFilters.tsx'
import { ListOrStatus } from './ListOrStatus.tsx'
import { VirtualList } from './VirtualList.tsx'
import { Notice } from './Notice.tsx'
import { Pagination } from './Pagination.tsx'
import { PhoneUserCard } from './PhoneUserCard.tsx'
import { List, Row } from './Row.tsx'
import { Skeleton } from './Skeleton.tsx'
import { StatisticCard, StatisticCards } from './StatisticCard.tsx'
import { Toolbar } from './Toolbar.tsx'
import { RecordActions } from './RecordActions.tsx'
import { ActionError } from './ActionError.tsx'

/**
 * Shared by the two `ListOrStatus` examples. `as const` keeps the icon at the literal type
 * `'check'`; without it the type would widen to `string`, because the object has no declared type
 * here. The button is an element made once when the module loads, which is possible because a
 * React element only describes what to draw.
 */
const nothingYet = {
  icon: 'check' as const,
  title: 'No tasks yet',
  text: 'Write down what today is for, or ask Quorvin to plan it.',
  action: <Button tone="primary">Add a task</Button>,
}

/**
 * `satisfies` at the end checks the shape against `GalleryEntry` but keeps the exact type of the
 * object, including the names of its examples.
 */
export default {
  title: 'Lists and their states',
  examples: {
    'Above a list': () => {
      // What is typed goes to `setSearch` and comes back as `value`, so the field would stay empty
      // without this state. The text filters nothing here. The select next to it is fixed at
      // `open`, and its handler ignores a choice.
      const [search, setSearch] = useState('')
      return (
        <Toolbar>
          <SearchField label="Search quotes" value={search} onChange={setSearch} />
          <ListFilters active={false}>
            <Select
              aria-label="Status"
              value="open"
              onChange={() => {}}
              options={[{ value: 'open', label: 'Open' }]}
            />
          </ListFilters>
          <Button tone="primary" icon="add">
            New quote
          </Button>
        </Toolbar>
      )
    },
    'What is known': () => (
      <DetailList
        details={[
          ['Email', 'priya@miltonbakery.example'],
          ['Phone', '(555) 010-0117'],
          ['Fax', null],
        ]}
      />
    ),
    'Thousands of rows': () => (
      <VirtualList>
        {Array.from({ length: 5000 }, (_, index) => (
          <Row key={index} title={`Job ${index + 1}`} note="Only those near the window are drawn" />
        ))}
      </VirtualList>
    ),
    // The text of a task is also its key, so no two tasks in the list may read the same. It is
    // repeated in the label of each control because `Edit` alone would not tell someone using a
    // screen reader which row the button belongs to.
    Rows: () => (
      <List>
        {['Order flashing and two pallets of shingles', 'Post the before and after pictures'].map(
          (task) => (
            <Row
              key={task}
              startContent={<input type="checkbox" aria-label={`Done: ${task}`} />}
              title={task}
              endContent="just added"
              actions={
                <RecordActions
                  name={task}
                  actions={[
                    { icon: 'edit', label: `Edit ${task}`, title: 'Edit', onSelect() {} },
                    { icon: 'delete', label: `Delete ${task}`, title: 'Delete', onSelect() {} },
                  ]}
                />
              }
            />
          ),
        )}
      </List>
    ),
    'Records that go at a press': () => {
      // These rows have their name as key. Archiving `Oak Lane` removes exactly that row's
      // element, together with the button that had the focus, while the other three keep theirs.
      // The filter drops every equal name, so the names have to be unique.
      const [jobs, setJobs] = useState(['Harbor Street', 'Oak Lane', 'Foundry Road', 'Mill Yard'])
      // These rows have their index as key, so React matches them by place. Removing `Sand` at
      // index 1 leaves Moss, Slate and Clay: the second row stays and now shows Slate, and it is
      // the fourth row's element that goes. The pressed button remains in the document unless it
      // was in the last row. `toSpliced` returns a new array, which React needs to notice the
      // change.
      const [colors, setColors] = useState(['Moss', 'Sand', 'Slate', 'Clay'])
      return (
        <>
          <List aria-label="Jobs">
            {jobs.map((job) => (
              <Row
                key={job}
                title={job}
                actions={
                  <Button size="small" onClick={() => setJobs(jobs.filter((each) => each !== job))}>
                    Archive
                  </Button>
                }
              />
            ))}
          </List>
          <List aria-label="Colors, drawn by place">
            {colors.map((color, index) => (
              <Row
                key={index}
                title={color}
                actions={
                  <Button size="small" onClick={() => setColors(colors.toSpliced(index, 1))}>
                    Remove
                  </Button>
                }
              />
            ))}
          </List>
        </>
      )
    },
    'Rows that unfold': () => {
      // Holds the title of the one unfolded job, or an empty string when both are folded. Pressing
      // `Milton Bakery gutters` now would fold the first job and unfold the second; pressing it
      // again sets the empty string. For a folded job `below` is `false`, so its details are not
      // rendered at all.
      const [shown, setShown] = useState('Harbor Street roof')
      // The last row folds independently of the two jobs. Its `below` is passed in both states and
      // only `isCollapsed` changes. The input has no `value`, so the typed text lives in the DOM
      // element alone and would be lost if `below` became `false` as in the rows above.
      const [isFolded, setFolded] = useState(true)
      return (
        <List>
          {['Harbor Street roof', 'Milton Bakery gutters'].map((job) => (
            <Row
              key={job}
              startContent="building"
              title={job}
              note="Quote sent on December 12"
              endContent="$11,900"
              onOpen={() => setShown(shown === job ? '' : job)}
              actions={<IconButton icon="edit" label={`Edit ${job}`} />}
              isExpandable
              below={
                shown === job && (
                  <DetailList
                    details={[
                      ['Customer', 'Dana Whitfield'],
                      ['Opened', 'Twice yesterday'],
                    ]}
                  />
                )
              }
            />
          ))}
          <Row
            startContent="edit"
            title="A row that keeps what is typed below it"
            note="It is folded, not taken away"
            onOpen={() => setFolded(!isFolded)}
            isExpandable
            isCollapsed={isFolded}
            below={<input aria-label="Note to the customer" placeholder="Note to the customer" />}
          />
        </List>
      )
    },
    // Whether a notice offers a way to dismiss it or to retry depends on the handler it is given,
    // not on its tone alone: the plain one and the warning get neither.
    Notices: () => {
      // Dismissing sets this to `false` and nothing sets it back, so the success notice returns
      // only when the example is mounted anew.
      const [there, setThere] = useState(true)
      // An empty string means no refusal. Unlike the notice above, `ActionError` is rendered in
      // both cases and only its text changes. Pressing the button while the message is there sets
      // the same string, which changes nothing.
      const [refusal, setRefusal] = useState('')
      return (
        <div className="qv-gallery-form">
          <Notice>Prices are kept in US dollars.</Notice>
          {there && (
            <Notice tone="success" onDismiss={() => setThere(false)}>
              The quote went to Dana.
            </Notice>
          )}
          <Notice tone="warning">Two receipts have no date.</Notice>
          <Notice tone="error" onRetry={() => {}}>
            The contacts could not be loaded.
          </Notice>
          <div>
            <Button onClick={() => setRefusal('The quote could not be sent.')}>
              Send it again
            </Button>
          </div>
          <ActionError onDismiss={() => setRefusal('')}>{refusal}</ActionError>
        </div>
      )
    },
    // The first card has no `onOpen`, the other two do. `selected` is fixed on the last card, so
    // pressing a card does not move the selection.
    Numbers: () => (
      <StatisticCards>
        <StatisticCard label="Open quotes" value="3" note="$18,420 together" />
        <StatisticCard
          label="Expire this week"
          value="1"
          tone="warning"
          icon="clock"
          onOpen={() => {}}
        />
        <StatisticCard label="Accepted" value="12" tone="success" onOpen={() => {}} selected />
      </StatisticCards>
    ),
    'Numbers above a list': () => (
      <StatisticCards isCompact>
        <StatisticCard label="Spent" value="$9,620.80" tone="error" />
        <StatisticCard label="Earned" value="$4,854.00" tone="success" />
      </StatisticCards>
    ),
    'Numbers on their way': () => (
      <StatisticCards isLoading>
        <StatisticCard label="Open quotes" value="—" />
        <StatisticCard label="Accepted" value="—" />
      </StatisticCards>
    ),
    'Numbers of findings': () => (
      <StatisticCards>
        <StatisticCard label="Critical" value="2" tone="critical" onOpen={() => {}} />
        <StatisticCard label="High" value="5" tone="high" onOpen={() => {}} />
        <StatisticCard label="Medium" value="9" tone="medium" onOpen={() => {}} selected />
        <StatisticCard label="Low" value="14" tone="low" onOpen={() => {}} />
      </StatisticCards>
    ),
    // No `shape` is given, so this shows the default one; the next example asks for cards with the
    // same count.
    Loading: () => <Skeleton count={3} />,
    'Loading cards': () => <Skeleton shape="cards" count={3} />,
    // A count of 0 with the same `empty` content is used here and under `Nothing matches`. The
    // only difference is `onClear`, so that handler alone tells a list without entries from a
    // filter that leaves none.
    Empty: () => (
      <ListOrStatus count={0} empty={nothingYet}>
        {null}
      </ListOrStatus>
    ),
    'Empty, with a picture': () => (
      <EmptyState icon={<EmptyPicture />} title="No reviews yet" text="Save one from the chat." />
    ),
    'Nothing matches': () => (
      <ListOrStatus count={0} empty={nothingYet} onClear={() => {}}>
        {null}
      </ListOrStatus>
    ),
    Pages: () => {
      // Page 2 of 9 has a page on either side, so both directions can be tried from the start.
      const [page, setPage] = useState(2)
      return <Pagination label="Contacts" page={page} pages={9} onChange={setPage} />
    },
    'A person on phones': () => (
      <PhoneUserCard
        name="Priya Raman"
        badges={<Badge tone="success">Active</Badge>}
        email="priya@miltonbakery.example"
        company="Milton Bakery"
        permissions={[{ label: 'Routines', value: 'On' }]}
        actions={<Button size="small">Edit</Button>}
      />
    ),
  },
} satisfies GalleryEntry
