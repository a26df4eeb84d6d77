import { useMemo } from 'react'
import { buildStaticDocument } from './buildPreviewDocument.ts'
import '../../../kit/ui/media/paper-frame.css'

/**
 * Shows a page without running its scripts. The user hasn't started it, so it must not slow down
 * the browser.
 */
export default function StaticPage({ html, title }: { html: string; title: string }) {
  const content = useMemo(() => buildStaticDocument(html), [html])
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
