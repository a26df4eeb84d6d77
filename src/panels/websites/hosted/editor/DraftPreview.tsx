import { useState, type ReactNode } from 'react'
import { useActionRunner } from '../../../../kit/data/index.ts'
import { AnimatedCollapse, scrollOpenedElementIntoView } from '../../../../kit/motion/index.ts'
import {
  Button,
  HtmlDocumentFrame,
  ActionError,
  SelectField,
  Toolbar,
  useToast,
} from '../../../../kit/ui/index.ts'
import type { SiteConnection } from '../createSiteConnection.ts'
import type { ContentKind } from './content.ts'
import { DRAFT_POLICY } from './preview.ts'

interface DraftPreviewProps {
  connection: SiteConnection
  kind: ContentKind
  /** Returns the record as it would be saved now. */
  getDraft: () => object
  /** More buttons next to the preview button. */
  children?: ReactNode
}

const SIZES = [
  { value: '100%', label: 'Desktop' },
  { value: '768px', label: 'Tablet' },
  { value: '390px', label: 'Phone' },
]

/** Shows how the draft would look on the site. It saves nothing. */
export function DraftPreview({ connection, kind, getDraft, children }: DraftPreviewProps) {
  const [html, setHtml] = useState('')
  const [isOpen, setOpen] = useState(false)
  const [width, setWidth] = useState('100%')
  const action = useActionRunner()
  const announce = useToast('screen-reader')
  const showDraftPreview = () =>
    action.run('preview', async () => {
      setHtml(await connection.preview({ record: getDraft(), kind }))
      setOpen(true)
      announce('The preview is open below.')
    })
  const isBusy = action.isBusy('preview')
  return (
    <>
      <Toolbar>
        <Button size="small" icon="view" busy={isBusy} onClick={() => void showDraftPreview()}>
          {isBusy ? 'Preparing preview…' : 'Preview draft'}
        </Button>
        {html && (
          <Button tone="quiet" size="small" aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
            {isOpen ? 'Hide preview' : 'Show preview'}
          </Button>
        )}
        {children}
      </Toolbar>
      <AnimatedCollapse open={isOpen}>
        <div key={html} ref={scrollOpenedElementIntoView} className="qv-site-preview">
          <SelectField label="Preview size" options={SIZES} value={width} onChange={setWidth} />
          <HtmlDocumentFrame
            title="Site draft preview"
            html={html}
            policy={DRAFT_POLICY}
            style={{ width }}
          />
        </div>
      </AnimatedCollapse>
      <ActionError>{action.error}</ActionError>
    </>
  )
}
