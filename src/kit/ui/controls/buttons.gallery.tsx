/*
 * Builds one gallery entry whose examples show buttons, confirmations, progress, file and copy
 * controls, chips, period selectors and badges in their various states. Examples without state
 * return fixed markup, while the others keep what the user did in local state, so that a press has
 * a visible result. No state is shared between examples, and nothing is saved: confirming a
 * deletion or choosing a photo changes only what the example displays.
 */
import { useState } from 'react'
import { getWeekOrMonthPeriod } from '../../../lib/period.ts'
import { useCopyToClipboard } from '../../data/useCopyToClipboard.ts'
import { useSelectedPeriod } from '../../data/useSelectedPeriod.ts'
import type { GalleryEntry } from '../../gallery/entries.ts'
import { List, Row } from '../lists/Row.tsx'
import { Badge } from './Badge.tsx'
import { Button } from './Button.tsx'
import { Chip, Chips } from './Chip.tsx'
import { InlineConfirmation } from './InlineConfirmation.tsx'
import { CopyButton } from './CopyButton.tsx'
import { SelectFilesButton } from './SelectFilesButton.tsx'
import { IconButton } from './IconButton.tsx'
import { PeriodSelector } from './PeriodSelector.tsx'
import { ImageProgress } from './ImageProgress.tsx'
import { ProgressBar } from './ProgressBar.tsx'

/**
 * `satisfies` checks the object against GalleryEntry but keeps its own narrower type. Examples
 * that call hooks have to be rendered as components, because called as plain functions they would
 * tie their state to the caller.
 */
export default {
  title: 'Buttons and badges',
  examples: {
    // None of these has an `onClick`, so they show only looks. Busy and disabled appear with the
    // primary tone too, to compare them with its normal state.
    Tones: () => (
      <div className="qv-gallery-row">
        <Button tone="primary" icon="add">
          New task
        </Button>
        <Button>Cancel</Button>
        <Button tone="quiet">Clear completed</Button>
        <Button tone="danger" icon="delete">
          Delete
        </Button>
        <Button tone="primary" busy>
          Saving
        </Button>
        <Button disabled>Not now</Button>
        <Button tone="primary" disabled>
          Not yet
        </Button>
      </div>
    ),
    // The icon buttons have no visible text, so `label` has to say what they do.
    Small: () => (
      <div className="qv-gallery-row">
        <Button size="small" tone="primary">
          Send
        </Button>
        <Button size="small" icon="download">
          Download
        </Button>
        <Button size="small" tone="quiet">
          Later
        </Button>
        <IconButton icon="edit" label="Edit" />
        <IconButton icon="refresh" label="Refresh" busy />
        <IconButton icon="star" label="Keep" aria-pressed="true" />
      </div>
    ),
    'A second press': () => {
      // Stands for the task itself. Confirming sets it to false, which replaces the whole
      // confirmation with another button; bringing the task back mounts a new confirmation with
      // fresh state.
      const [there, setThere] = useState(true)
      if (!there) return <Button onClick={() => setThere(true)}>Bring it back</Button>
      return (
        <InlineConfirmation
          question="Delete this task?"
          confirmLabel="Delete"
          onConfirm={() => setThere(false)}
          trigger={(props) => <IconButton icon="delete" label="Delete task" {...props} />}
        />
      )
    },
    'Steps that take each other’s place': () => {
      const steps = ['Review plan', 'Confirm plan', 'Plan again']
      // Wraps around by the remainder: after step 2, (2 + 1) % 3 gives 0, so “Plan again” leads
      // back to “Review plan”.
      const [step, setStep] = useState(0)
      // The changing `key` makes React discard the section and its button at each step instead of
      // updating their text. The pressed button therefore leaves the page, along with any focus it
      // had, which is the situation this example exists to show.
      return (
        <section key={step} className="qv-gallery-row" aria-label={`Step ${step + 1}`}>
          <Button onClick={() => setStep((step + 1) % steps.length)}>{steps[step]}</Button>
        </section>
      )
    },
    'A second press that fails': () => (
      <InlineConfirmation
        question="Delete this plan?"
        confirmLabel="Delete plan"
        onConfirm={async () => {
          // The delay keeps the confirmation pending for 300 ms, long enough to see that state
          // before the failure.
          await new Promise((resolve) => setTimeout(resolve, 300))
          // Rejects the promise that `onConfirm` returned, so the confirmation receives the
          // failure with this message.
          throw new Error('Two tasks still need this plan.')
        }}
        trigger={(props) => <Button {...props}>Delete Harbor Street</Button>}
      />
    ),
    'Two answers': () => {
      const [answer, setAnswer] = useState('')
      // Follows `onOpenChange`. While the question is open, the output reads “asking” and hides
      // any earlier answer; once it closes, the last answer shows again, even if the user kept the
      // event.
      const [asking, setAsking] = useState(false)
      return (
        <div className="qv-gallery-row">
          <InlineConfirmation
            question="Cancel this occurrence or the entire series?"
            confirmLabel="This occurrence"
            onConfirm={() => setAnswer('one is cancelled')}
            alternative={{
              label: 'Entire series',
              onConfirm: () => setAnswer('all are cancelled'),
            }}
            cancelLabel="Keep event"
            onOpenChange={setAsking}
            trigger={(props) => <Button {...props}>Cancel event</Button>}
          />
          <output aria-label="Answer">{asking ? 'asking' : answer}</output>
        </div>
      )
    },
    // The first bar has a known value: 12 of 24 letters is 50 percent, so its fill is 50% wide.
    // The second passes null, which leaves out both the width and `aria-valuenow` and marks the
    // bar as unknown.
    Progress: () => (
      <div className="qv-gallery-form">
        <ProgressBar label="Reading letters" value={50} text="12 of 24 letters" />
        <ProgressBar label="Comparing prices" value={null} />
      </div>
    ),
    'Progress of a picture': () => (
      <div className="qv-gallery-form">
        <ImageProgress label="Drawing the front of Harbor Street" />
        <ImageProgress label="Putting the film together" note="This takes about two minutes." />
      </div>
    ),
    'Files and copies': () => {
      // Keeps only file names. Choosing the same file twice lists it twice, since
      // SelectFilesButton clears its input after each selection and nothing here filters
      // duplicates.
      const [photos, setPhotos] = useState<string[]>([])
      // `result` replaces the button's text whenever it is set, and “Copy link” returns once it is
      // null or undefined.
      const { result, copy } = useCopyToClipboard()
      return (
        <div className="qv-gallery-row">
          <SelectFilesButton
            accept="image/*"
            onFiles={([photo]) => photo && setPhotos([...photos, photo.name])}
          >
            Choose photo
          </SelectFilesButton>
          <output aria-label="Chosen photos">{photos.join(', ')}</output>
          <CopyButton text="HS-204" label="Copy reference" />
          <Button onClick={() => void copy('https://quorvin.example/quotes/204')}>
            {result ?? 'Copy link'}
          </Button>
        </div>
      )
    },
    Chips: () => {
      // Pressed days, in the order of pressing: from Mon, pressing Tue gives Mon, Tue, and
      // pressing Mon again leaves Tue. The chips themselves keep their fixed order.
      const [days, setDays] = useState(['Mon'])
      // Each phrase is also its chip's `key`, so the phrases have to be unique.
      const [phrases, setPhrases] = useState(['gutter repair', 'new roof'])
      // Returns a new array, which React needs to notice the change, and drops every entry equal
      // to the removed one.
      const removeItem = (list: string[], removedItem: string) =>
        list.filter((word) => word !== removedItem)
      return (
        <Chips>
          {['Mon', 'Tue', 'Wed'].map((day) => (
            <Chip
              key={day}
              label={day}
              pressed={days.includes(day)}
              onClick={() => setDays(days.includes(day) ? removeItem(days, day) : [...days, day])}
            />
          ))}
          <Chip label="Roofing" pressed onClick={() => {}} onRemove={() => {}} />
          {phrases.map((phrase) => (
            <Chip
              key={phrase}
              label={phrase}
              onRemove={() => setPhrases(removeItem(phrases, phrase))}
            />
          ))}
        </Chips>
      )
    },
    Periods: () => {
      // The two selectors have separate periods. The month one can't go past the current month but
      // offers all dates and a month field; the week one may go into the future.
      const [month, setMonth] = useSelectedPeriod((now) => getWeekOrMonthPeriod('month', now))
      const [week, setWeek] = useSelectedPeriod((now) => getWeekOrMonthPeriod('week', now))
      return (
        <>
          <PeriodSelector
            value={month}
            onChange={setMonth}
            offersAllTime
            monthField={{ label: 'Month', assistantFieldName: 'month' }}
          />
          <PeriodSelector value={week} onChange={setWeek} allowsFuture />
        </>
      )
    },
    Badges: () => (
      <div className="qv-gallery-row">
        <Badge>12</Badge>
        <Badge tone="accent">New</Badge>
        <Badge tone="info">Draft</Badge>
        <Badge tone="success" icon="check">
          Paid
        </Badge>
        <Badge tone="warning">Due Friday</Badge>
        <Badge tone="error">Overdue</Badge>
      </div>
    ),
    'Badges of a list': () => (
      <List>
        <Row
          title="Harbor Street roof"
          endContent={
            <>
              <Badge tone="success">Active</Badge> <Badge>Company</Badge>
            </>
          }
        />
        <Row
          title="Monday round"
          endContent={
            <Badge pill tone="info">
              Transcribed
            </Badge>
          }
        />
      </List>
    ),
    'How grave it is': () => (
      <div className="qv-gallery-row">
        <Badge tone="critical">Critical</Badge>
        <Badge tone="high">High</Badge>
        <Badge tone="medium">Medium</Badge>
        <Badge tone="low">Low</Badge>
      </div>
    ),
  },
} satisfies GalleryEntry
