import { useState } from 'react'
import { useActionRunner } from '../../data/useActionRunner.ts'
import type { GalleryEntry } from '../../gallery/entries.ts'
import { Button } from '../controls/Button.tsx'
import { Notice } from '../lists/Notice.tsx'
import { downloadOrShareBlob } from './downloadOrShareBlob.ts'
import { ServiceDownload } from './ServiceDownload.tsx'

export default {
  title: 'Downloads',
  examples: {
    'A file of the service': () => {
      const [failure, setFailure] = useState('')
      return (
        <>
          <ServiceDownload href="/api/files/7/download" onFailure={setFailure}>
            Harbor Street quote
          </ServiceDownload>
          {failure && <Notice tone="error">{failure}</Notice>}
        </>
      )
    },
    'A file that is made here': () => {
      const { run, busy, error } = useActionRunner()
      const downloadPeopleCsv = () =>
        downloadOrShareBlob(new Blob(['Name\nDana\n'], { type: 'text/csv' }), 'people.csv')
      return (
        <>
          <Button icon="download" busy={busy} onClick={() => void run('save', downloadPeopleCsv)}>
            People as a table
          </Button>
          {error && <Notice tone="error">{error}</Notice>}
        </>
      )
    },
  },
} satisfies GalleryEntry
