import { useState, type ReactNode } from 'react'
import { useAction } from '../../../../kit/data/index.ts'
import { AnimatedCollapse, showOpened } from '../../../../kit/motion/index.ts'
import {
  Button,
  PaperFrame,
  Refusal,
  SelectField,
  Toolbar,
  useToast,
} from '../../../../kit/ui/index.ts'
import type { SiteConnection } from '../site.ts'
import type { ContentKind } from './content.ts'
import { DRAFT_POLICY } from './preview.ts'

interface DraftPreviewProps {
  connection: SiteConnection
  kind: ContentKind
  /** Returns the record as it would be saved now. */
  draft: () => object
  /** More buttons next to the preview button. */
  children?: ReactNode
}

const SIZES = [
  { value: '100%', label: 'Desktop' },
  { value: '768px', label: 'Tablet' },
  { value: '390px', label: 'Phone' },
]

/** Shows how the draft would look on the site. It saves nothing. */
export function DraftPreview({ connection, kind, draft, children }: DraftPreviewProps) {
  const [html, setHtml] = useState('')
  const [isOpen, setOpen] = useState(false)
  const [width, setWidth] = useState('100%')
  const action = useAction()
  const say = useToast('screen-reader')
  const prepare = () =>
    action.run('preview', async () => {
      setHtml(await connection.preview({ record: draft(), kind }))
      setOpen(true)
      say('The preview is open below.')
    })
  const isBusy = action.isBusy('preview')
  return (
    <>
      <Toolbar>
        <Button size="small" icon="view" busy={isBusy} onClick={() => void prepare()}>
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
        <div key={html} ref={showOpened} className="qv-site-preview">
          <SelectField label="Preview size" options={SIZES} value={width} onChange={setWidth} />
          <PaperFrame
            title="Site draft preview"
            html={html}
            policy={DRAFT_POLICY}
            style={{ width }}
          />
        </div>
      </AnimatedCollapse>
      <Refusal>{action.error}</Refusal>
    </>
  )
}
