import { useState } from 'react'
import type { GalleryEntry } from '../gallery/entries.ts'
import { Button, List, ListStates, Notice, Pager, Row, TextField } from '../ui/index.ts'
import {
  useAction,
  useDirtyGuard,
  useDraft,
  useFlash,
  usePagedList,
  usePoll,
  useSettled,
} from './index.ts'

const STREETS = ['Harbor', 'Milton', 'Oak', 'Station', 'Church', 'Mill', 'Park', 'Lake']
let jobs = Array.from({ length: 40 }, (_, id) => ({
  id,
  title: `${STREETS[id % STREETS.length]} Street ${id + 1}`,
}))

async function loadJobs(page: number, search: string) {
  const found = jobs.filter(({ title }) => title.toLowerCase().includes(search.toLowerCase()))
  const items = found.slice(page * 5 - 5, page * 5)
  return { items, hasMore: page * 5 < found.length, pages: Math.ceil(found.length / 5) }
}

function Jobs() {
  const [text, setText] = useState('')
  const search = useSettled(text.trim())
  const list = usePagedList(['jobs', search], (page) => loadJobs(page, search), { keepOld: true })
  const action = useAction()
  const [notice, flash] = useFlash()

  const finish = (id: number) =>
    action.run(`finish ${id}`, async () => {
      jobs = jobs.filter((job) => job.id !== id)
      await list.reload()
      flash('Finished')
    })

  return (
    <>
      <TextField label="Search" value={text} onChange={setText} />
      {notice && <Notice tone="success">{notice}</Notice>}
      <ListStates
        count={list.data && list.items.length}
        error={list.error ?? action.error}
        onRetry={list.reload}
        empty={{ title: 'No jobs yet' }}
        onClear={search !== '' && (() => setText(''))}
      >
        <List>
          {list.items.map(({ id, title }) => (
            <Row
              key={id}
              title={title}
              actions={
                <Button size="small" onClick={() => finish(id)}>
                  Finish
                </Button>
              }
            />
          ))}
        </List>
        {list.hasMore && (
          <Button busy={list.turning} onClick={list.showMore}>
            Show more
          </Button>
        )}
        <Pager
          label="Jobs"
          page={list.page}
          pages={list.data?.last.pages ?? 1}
          onChange={list.goTo}
        />
      </ListStates>
    </>
  )
}

function Letter() {
  const letter = useDraft('qv_gallery_letter', '', (found) => typeof found === 'string')
  const mayDiscard = useDirtyGuard(letter.value !== '', 'Discard this letter?')
  return (
    <>
      {letter.recovered && <Notice>Your unsaved letter is back.</Notice>}
      <TextField label="Letter" value={letter.value} onChange={letter.change} />
      <Button onClick={() => mayDiscard() && letter.clear()}>Start again</Button>
    </>
  )
}

function Clock() {
  const [count, setCount] = useState(0)
  usePoll(() => setCount(count + 1), { everyMs: 1000, when: count < 60 })
  return <p>Asked {count} times</p>
}

export default {
  title: 'Loading and acting',
  examples: {
    'A list in pages, with a search': Jobs,
    'A draft that survives a reload': Letter,
    'Asking again and again': Clock,
  },
} satisfies GalleryEntry
