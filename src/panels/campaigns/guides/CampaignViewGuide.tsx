/*
 * Renders the help box of one Campaigns view. The `view` prop selects the texts from `GUIDES` and
 * decides whether the status note and the general hint are added. The header button toggles the
 * explanation, while the second button hands the view's prepared question to the parent.
 */
import { ChevronDown, MessageCircle } from 'lucide-react'
import { useId, useState } from 'react'
import { UiIcon } from '../../../kit/icons/index.ts'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import { Button, ToolHint } from '../../../kit/ui/index.ts'
import { shellAssetUrl } from '../../../lib/urls.ts'
import picture from '../campaigns-hero.png'
import { HINT } from '../intro.ts'
import { GUIDES, VIEWS_WITH_STATUS_NOTE, type GuidedView } from './guides.ts'

interface ViewGuideProps {
  /**
   * Also shown as it is in the header and the section's accessible name, for example "brief
   * guidance". Only the header replaces 'utm' with a readable label.
   */
  view: GuidedView
  /**
   * Receives the complete question text from the guide. What happens with it is up to the parent.
   */
  onAsk: (question: string) => void
}

/** Explains what a view of the Campaigns panel is for. Collapsed to one line by default. */
export function CampaignViewGuide({ view, onAsk }: ViewGuideProps) {
  // Needs no fallback, because the type of `GUIDES` demands an entry for each `GuidedView`.
  const { title, description, steps, question } = GUIDES[view]
  // A change of `view` alone doesn't reset this state, so an opened guide stays open while the
  // same instance shows another view.
  const [open, setOpen] = useState(false)
  // Connects the toggle's `aria-controls` with the collapsible element. The generated ID stays
  // unique even if several guides are on the page.
  const body = useId()
  return (
    <section className="qv-campaign-guide" aria-label={`${view} guidance`}>
      <header>
        <button
          type="button"
          aria-expanded={open}
          aria-controls={body}
          onClick={() => setOpen(!open)}
        >
          <img src={shellAssetUrl(picture)} alt="" aria-hidden="true" />
          <span>
            <small>Campaigns · {view === 'utm' ? 'Tracking links (UTM)' : view}</small>
            <strong>{title}</strong>
          </span>
          <span className="qv-campaigns-how">
            <span>How this works</span>
            <ChevronDown aria-hidden="true" />
          </span>
        </button>
        <Button
          size="small"
          tone="quiet"
          className="qv-campaigns-ask"
          icon={<MessageCircle />}
          title="Ask Quorvin for help"
          onClick={() => onAsk(question)}
        >
          <span>Ask Quorvin for help</span>
          <UiIcon name="external" />
        </Button>
      </header>
      <AnimatedCollapse id={body} open={open}>
        <div className="qv-campaign-guide-body">
          <p>{description}</p>
          <ol>
            {steps.map(([heading, text]) => (
              <li key={heading}>
                <strong>{heading}</strong>
                <p>{text}</p>
              </li>
            ))}
          </ol>
          {VIEWS_WITH_STATUS_NOTE.has(view) && (
            <p>
              Statuses organize your Quorvin plan. Changing one does not launch, pause or stop ads
              on another platform.
            </p>
          )}
          {view === 'all' && <ToolHint content={HINT} embedded />}
        </div>
      </AnimatedCollapse>
    </section>
  )
}
