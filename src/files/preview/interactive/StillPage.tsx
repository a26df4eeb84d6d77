import { useMemo } from 'react'
import { buildStillDocument } from './buildPreviewDocument.ts'
import '../../../kit/ui/media/paper-frame.css'

/** A page as it is before its scripts: nobody started it, so it may not keep the browser busy. */
export default function StillPage({ html, title }: { html: string; title: string }) {
  const content = useMemo(() => buildStillDocument(html), [html])
  return (
    <iframe
      className="qv-paper-frame"
      title={title}
      sandbox=""
      referrerPolicy="no-referrer"
      srcDoc={content}
    />
  )
}
