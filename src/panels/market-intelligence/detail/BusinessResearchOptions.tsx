import type { ReactNode } from 'react'
import { renderIcon, type IconName } from '../../../kit/icons/index.ts'
import { ActionResultMessage } from './ActionResultMessage.tsx'
import type { BusinessActions } from './useBusinessActions.ts'

interface ResearchOptionsProps {
  businessActions: BusinessActions
  onStartDeepResearch: () => void
  /**
   * Expands or collapses the list of people. Omitted on phones, where people have their own section.
   */
  onTogglePeople?: (() => void) | undefined
}

/** Buttons that start further research on a business, each with an explanation. */
export function BusinessResearchOptions({
  businessActions,
  onStartDeepResearch,
  onTogglePeople,
}: ResearchOptionsProps) {
  const { business, runner } = businessActions
  const { busy } = runner
  return (
    <>
      <ActionResultMessage runner={runner} messageKey="research" />
      <div className="qv-market-options">
        <ResearchOption
          icon="refresh"
          title="Refresh business details"
          note="Revisit the website and sources. Existing findings stay available."
          disabled={busy}
          onClick={() => void businessActions.refreshDetails()}
        />
        <ResearchOption
          icon="search"
          title="Deep research"
          note="Keywords, advertising, competitors and strategy."
          disabled={busy}
          onClick={onStartDeepResearch}
        />
        {onTogglePeople && (
          <ResearchOption
            icon="person"
            title="Find contact details"
            note="Review staff, check emails and optionally request phone numbers."
            onClick={onTogglePeople}
          />
        )}
        <ResearchOption
          icon="add"
          title="Fill company data gaps"
          note={
            business.website
              ? 'Use Apollo for missing business information. Confirmation required.'
              : 'A company website is required.'
          }
          disabled={busy || !business.website}
          onClick={() => void businessActions.fillDataGaps()}
        />
      </div>
    </>
  )
}

interface OptionProps {
  icon: IconName
  title: string
  note: ReactNode
  disabled?: boolean
  onClick: () => void
}

const ResearchOption = ({ icon, title, note, ...button }: OptionProps) => (
  <button type="button" className="qv-market-option qv-shape-container" {...button}>
    {renderIcon(icon)}
    <span>
      <b>{title}</b>
      <small>{note}</small>
    </span>
  </button>
)
