import { useState } from 'react'
import { Button, CheckboxField, DialogFooter, ModalDialog, Section } from '../../kit/ui/index.ts'
import { MAX_REVIEWERS, getStoredReviewerIds, type AvailableReviewer } from './reviewers.ts'

interface ReviewerChooserProps {
  available: readonly AvailableReviewer[]
  /** Name of the model that has made the review. */
  primary: string
  onSave: (picks: readonly string[]) => void
  onClose: () => void
}

export function ReviewerChooser({ available, primary, onSave, onClose }: ReviewerChooserProps) {
  const [picks, setPicks] = useState(() => getStoredReviewerIds(available))
  const isFull = picks.length >= MAX_REVIEWERS
  return (
    <ModalDialog title="Choose reviewers" onClose={onClose}>
      <div className="qv-reviewers">
        <p>
          Each selected model independently reviews the document and weighs in on findings. Pick up
          to 5. Original review by {primary} is excluded.
        </p>
        <h3>Available reviewers</h3>
        {available.length === 0 && <p>No alternate reviewers available.</p>}
        {available.map(({ id, label, note, details }) => (
          <div key={id}>
            <CheckboxField
              label={label}
              help={note}
              value={picks.includes(id)}
              disabled={isFull && !picks.includes(id)}
              onChange={(isPicked) =>
                setPicks(isPicked ? [...picks, id] : picks.filter((pick) => pick !== id))
              }
            />
            {details.length > 0 && (
              <Section className="qv-section-quiet" title={`${label} details`}>
                {details.map((detail) => (
                  <p key={detail}>{detail}</p>
                ))}
              </Section>
            )}
          </div>
        ))}
      </div>
      <DialogFooter>
        <span className="qv-reviewer-count">
          {picks.length} of {MAX_REVIEWERS} selected
        </span>
        <Button onClick={onClose}>Cancel</Button>
        <Button tone="primary" disabled={picks.length === 0} onClick={() => onSave(picks)}>
          Run review
        </Button>
      </DialogFooter>
    </ModalDialog>
  )
}
