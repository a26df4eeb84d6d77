/*
 * Shows the program panel and the time zone field as gallery examples. The panel gets its texts
 * and channel from one program kind, so the same component serves newsletters and websites. The
 * open id decides between the list and the detail view: a card sets it, and the back button or a
 * removal clears it. Starting a schedule, changing a program or a change noticed by polling
 * reloads the list.
 */
import { useState } from 'react'
import { useLoad } from '../../kit/data/index.ts'
import type { GalleryEntry } from '../../kit/gallery/entries.ts'
import { Button, FieldGrid, ListOrStatus } from '../../kit/ui/index.ts'
import { object } from '../../lib/read.ts'
import { AutomaticScheduleSetup } from './AutomaticScheduleSetup.tsx'
import { ProgramCards } from './ProgramCards.tsx'
import { ProgramDetail } from './ProgramDetail.tsx'
import { marketingFetchJson, PROGRAM_LIST_FIELDS, getProgramsApiPath } from './programs.ts'
import { TimezoneSelect } from './TimezoneSelect.tsx'
import { useEditorialPlanChanges } from './useEditorialPlanChanges.ts'
import { usePublishingProgram } from './usePublishingProgram.ts'
import { BLOG_PROGRAMS, NEWSLETTER_PROGRAMS, type ProgramKind } from './programKinds.ts'

const readPrograms = object(PROGRAM_LIST_FIELDS)

/**
 * Example of a panel with publishing programs, which are recurring plans for a blog or newsletter.
 */
function PublishingProgramsExample({ programKind }: { programKind: ProgramKind }) {
  const [openId, setOpenId] = useState<number | null>(null)
  const [asked, setAsked] = useState('')
  const list = useLoad(['programs', programKind.channel], (signal) =>
    marketingFetchJson(getProgramsApiPath(programKind.channel), { read: readPrograms, signal }),
  )
  // Has to run before the early return below, since React needs the same hooks on every render. A
  // null id disables the load.
  const program = usePublishingProgram(programKind, openId)
  // The change checker awaits this promise, so it skips further checks until both reloads are
  // done. With no open program the second entry is just `false`, which `Promise.all` accepts.
  useEditorialPlanChanges(programKind.channel, () =>
    Promise.all([list.reload(), openId !== null && program.reload()]),
  )
  const programs = list.data?.programs ?? []
  const [first] = programs
  if (openId !== null)
    return (
      <>
        <div>
          <Button icon="back" onClick={() => setOpenId(null)}>
            Back to programs
          </Button>
        </div>
        <ProgramDetail
          programKind={programKind}
          load={program}
          onAsk={setAsked}
          onChanged={list.reload}
          onRemoved={() => {
            // A removal can finish after the user has moved on. If program 3 was removed while 5
            // is open now, 5 stays open.
            setOpenId((now) => (now === openId ? null : now))
            return list.reload()
          }}
        />
        <output aria-label="Asked">{asked}</output>
      </>
    )
  return (
    <>
      {first && (
        <AutomaticScheduleSetup
          channel={programKind.channel}
          siteId={first.site_id}
          listId={first.list_id}
          onStarted={list.reload}
        />
      )}
      <ListOrStatus
        loadState={list}
        count={programs.length}
        shape="cards"
        empty={{ title: 'No program yet' }}
      >
        <ProgramCards
          programKind={programKind}
          programs={programs}
          onOpen={({ id }) => setOpenId(id)}
        />
      </ListOrStatus>
    </>
  )
}

export default {
  title: 'Recurring plans',
  examples: {
    'Of newsletters': () => <PublishingProgramsExample programKind={NEWSLETTER_PROGRAMS} />,
    'Of a website': () => <PublishingProgramsExample programKind={BLOG_PROGRAMS} />,
    'The zone of a schedule': () => {
      // An alias of America/Los_Angeles, so the field shows Pacific Time while the value stays as
      // it is.
      const [zone, setZone] = useState('US/Pacific')
      return (
        <FieldGrid>
          <TimezoneSelect value={zone} zones={['Europe/Berlin', 'Asia/Tokyo']} onChange={setZone} />
          <output aria-label="Chosen zone">{zone}</output>
        </FieldGrid>
      )
    },
  },
} satisfies GalleryEntry
