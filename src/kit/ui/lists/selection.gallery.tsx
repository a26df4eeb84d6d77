/*
 * The examples show the same few quotes as tables, rows and cards. Where quotes can be selected,
 * one object from `useSelection` goes both to the bar and to the table or the boxes, which keeps
 * them in step. What is opened, refused or unfolded is held as a single id or `null`, and each row
 * compares its own id with it. `QUOTES` itself is never changed, since sorting works on copies.
 */
import { useState } from 'react'
import { useSelection } from '../../data/useSelection.ts'
import type { GalleryEntry } from '../../gallery/entries.ts'
import { Badge } from '../controls/Badge.tsx'
import { Button } from '../controls/Button.tsx'
import { IconButton } from '../controls/IconButton.tsx'
import { Card, Cards } from './Card.tsx'
import { List, Row } from './Row.tsx'
import { ActionError } from './ActionError.tsx'
import { SelectBox } from './SelectBox.tsx'
import { SelectionBar } from './SelectionBar.tsx'
import { Table, type TableSort } from './Table.tsx'

/**
 * The ids rise with the date of sending. The sorted example relies on this, because it sorts by id
 * when the column `Sent` is chosen.
 */
const QUOTES = [
  { id: 1, name: 'Harbor Street roof', sent: 'Dec 12', amount: '$11,900', note: 'Expires Friday' },
  { id: 2, name: 'Milton Bakery gutters', sent: 'Dec 15', amount: '$4,280', note: 'Opened twice' },
  { id: 3, name: 'Oak Lane repair', sent: 'Dec 18', amount: '$2,240', note: 'Not opened yet' },
]
/**
 * Far longer than any cell of the row it appears under, so it shows how a message of several lines
 * fits below a row.
 */
const REFUSAL =
  'This quote can’t be sent: its customer has no email address, and the one of their company belongs to somebody who has left. Add another one to the contact first.'
/**
 * Derived from the data, so a field added to every quote is known to the callbacks without a
 * second declaration.
 */
type Quote = (typeof QUOTES)[number]

/**
 * Serves both as `getName` and as the cell of the first column, so the name a table uses for a row
 * is the text shown in it.
 */
const getQuoteName = (quote: Quote) => quote.name
/**
 * These are the ids that the bar's `Select all quotes` covers. They have to match the entries of
 * the table, which shows all of `QUOTES`.
 */
const ids = QUOTES.map(({ id }) => id)

export default {
  title: 'Tables, cards, selection',
  examples: {
    'A table, or cards where it is narrow': () => {
      // `onOpen` only sets the id, so pressing the open row again leaves it open.
      const [open, setOpen] = useState<number | null>(null)
      // There is room for one refused quote: sending another moves the message below that row.
      // Nothing resets it to `null`, so once shown, the message stays below one of the rows.
      const [refused, setRefused] = useState<number | null>(null)
      const selection = useSelection<number>()
      return (
        <>
          <SelectionBar selection={selection} visibleIds={ids} allLabel="Select all quotes">
            <Button size="small" icon="mail">
              Remind
            </Button>
          </SelectionBar>
          <Table
            label="Quotes"
            entries={QUOTES}
            getName={getQuoteName}
            openId={open}
            onOpen={({ id }) => setOpen(id)}
            selection={selection}
            columns={[
              { name: 'Quote', cell: getQuoteName },
              { name: 'Sent', cell: ({ sent }) => sent },
              { name: 'Customer', cell: () => <a href="mailto:dana@harbor.example">Dana</a> },
              { name: 'Amount', cell: ({ amount }) => amount, align: 'end' },
            ]}
            actions={({ id, name }) => (
              <IconButton icon="mail" label={`Send ${name}`} onClick={() => setRefused(id)} />
            )}
            contentBelowRow={({ id }) => id === refused && <ActionError>{REFUSAL}</ActionError>}
          />
        </>
      )
    },
    'Sorted, with more below a row': () => {
      // Here a second press on the same row sets `null` and folds it, unlike in the table above.
      const [shown, setShown] = useState<number | null>(null)
      // `by` has to equal the `sortBy` of a column. The table only reports the wish through
      // `onSort`; the entries are put in order here.
      const [sort, setSort] = useState<TableSort>({ by: 'name', dir: 'asc' })
      // Any value of `by` other than `name` sorts by id. With these quotes both orders are 1, 2,
      // 3, because the names happen to be alphabetical too, so only a change of direction moves
      // the rows. `toSorted` copies the array, which the other examples share.
      const sorted = QUOTES.toSorted((a, b) =>
        sort.by === 'name' ? a.name.localeCompare(b.name) : a.id - b.id,
      )
      // Descending is the ascending order reversed, here 3, 2, 1, and again a copy.
      return (
        <Table
          label="Sorted quotes"
          entries={sort.dir === 'asc' ? sorted : sorted.toReversed()}
          getName={getQuoteName}
          sort={sort}
          onSort={setSort}
          onOpen={({ id }) => setShown(shown === id ? null : id)}
          isExpandable
          contentBelowRow={({ id, note }) => id === shown && <p>{note}</p>}
          columns={[
            { name: 'Quote', cell: getQuoteName, sortBy: 'name' },
            { name: 'Sent', cell: ({ sent }) => sent, sortBy: 'sent' },
            { name: 'Amount', cell: ({ amount }) => amount, align: 'end' },
          ]}
          actions={({ name }) => <IconButton icon="edit" label={`Edit ${name}`} />}
        />
      )
    },
    'Wider than its place': () => (
      <Table
        wide
        label="Price book"
        entries={QUOTES}
        getName={getQuoteName}
        columns={[
          { name: 'Quote', cell: getQuoteName },
          ...[
            'Description',
            'Category',
            'Number',
            'Unit',
            'Customer',
            'Valid until',
            'Warranty',
          ].map((name) => ({ name, cell: () => <input aria-label={name} placeholder={name} /> })),
        ]}
        actions={({ id, name }) => (
          <IconButton
            icon="save"
            label={`Save ${name}`}
            // Demonstrates a row with an unsaved change: its button stays visible even if the
            // pointer is elsewhere.
            data-qv-stays={id === 1 ? '' : undefined}
          />
        )}
      />
    ),
    'Choices of which several hold': () => {
      const [goals, setGoals] = useState(['More customers'])
      // Takes a chosen goal out or appends a new one, always as a new array. From `More
      // customers`, pressing `Happy team` gives both, and pressing `More customers` then leaves
      // `Happy team`. The cards keep their order, because they are drawn from the fixed list.
      const toggleGoal = (goal: string) =>
        setGoals(goals.includes(goal) ? goals.filter((it) => it !== goal) : [...goals, goal])
      return (
        <Cards size="small">
          {['More customers', 'Less paperwork', 'Happy team'].map((goal) => (
            <Card
              key={goal}
              title={goal}
              pressed={goals.includes(goal)}
              onOpen={() => toggleGoal(goal)}
            />
          ))}
        </Cards>
      )
    },
    'At most two': () => {
      // The limit is given once, to the hook. The boxes and the bar have none of their own and
      // depend on this shared selection for it.
      const selection = useSelection<number>({ limit: 2 })
      return (
        <>
          <SelectionBar selection={selection} />
          <List>
            {QUOTES.map(({ id, name, amount }) => (
              <Row
                key={id}
                startContent={<SelectBox selection={selection} id={id} label={`Choose ${name}`} />}
                title={name}
                endContent={amount}
              />
            ))}
          </List>
        </>
      )
    },
    // Each card can be opened as a whole and also holds a link and a button. The button's label
    // begins with its visible word, so that speech input finds it, and adds the name to tell the
    // cards apart.
    Cards: () => (
      <Cards>
        {QUOTES.map(({ id, name, note, amount }) => (
          <Card
            key={id}
            startContent="clipboard"
            title={name}
            note={note}
            endContent={<Badge tone="accent">{amount}</Badge>}
            onOpen={() => {}}
            actions={
              <Button size="small" tone="quiet" icon="mail" aria-label={`Remind: ${name}`}>
                Remind
              </Button>
            }
          >
            <a href="mailto:dana@harbor.example">Write to Dana</a>
          </Card>
        ))}
      </Cards>
    ),
  },
} satisfies GalleryEntry
