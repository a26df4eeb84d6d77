import { memo } from 'react'
import { useActionRunner, useCopyToClipboard } from '../../kit/data/index.ts'
import { UiIcon } from '../../kit/icons/index.ts'
import { Badge, Button, ActionError, downloadOrShareBlob, Section } from '../../kit/ui/index.ts'
import type { ReviewNotice } from '../record/review.ts'
import { getAudienceLabel, getNoticeTone, buildWordHtml, createWordFileName } from './notice.ts'
import './notices.css'

/** Messages that the review has drafted. The user can copy them or save them as a document. */
export const ReviewNoticesList = memo(({ notices }: { notices: readonly ReviewNotice[] }) => (
  <section className="qv-review-notices">
    <h4>
      <UiIcon name="mail" /> Notices &amp; Responses ({notices.length})
    </h4>
    <small>
      Draft messages addressing the issues above. Click to expand, then copy or save as Word.
    </small>
    {notices.map((notice, index) => (
      // oxlint-disable-next-line react/no-array-index-key -- two notices can have the same title
      <ReviewNoticeSection key={index} notice={notice} />
    ))}
  </section>
))
ReviewNoticesList.displayName = 'ReviewNoticesList'

function ReviewNoticeSection({ notice }: { notice: ReviewNotice }) {
  const { result, copy } = useCopyToClipboard()
  const action = useActionRunner()
  const { title, tone, body } = notice
  const downloadNoticeAsWord = () =>
    downloadOrShareBlob(
      new Blob([buildWordHtml(notice)], { type: 'application/msword' }),
      createWordFileName(title),
    )
  return (
    <Section
      icon="file"
      title={
        <span className="qv-review-notice-title">
          <b>{title}</b>
          <small>{getAudienceLabel(notice)}</small>
        </span>
      }
      endContent={tone && <Badge tone={getNoticeTone(notice)}>{tone.toUpperCase()}</Badge>}
    >
      <p className="qv-letter">{body}</p>
      <ActionError>{action.error}</ActionError>
      <footer>
        <Button size="small" icon="clipboard" onClick={() => void copy(body)}>
          {result === 'Copied' ? '✓ Copied' : (result ?? 'Copy')}
        </Button>
        <Button
          size="small"
          icon="save"
          busy={action.busy}
          onClick={() => void action.run('save', downloadNoticeAsWord)}
        >
          Save as Word
        </Button>
      </footer>
    </Section>
  )
}
