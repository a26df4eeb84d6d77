/*
 * Offers the ways to continue researching a business as a list of buttons, below the message of
 * the last research action. Refreshing and filling gaps call `state` directly, while deep research
 * and finding contacts are handed to the caller. A running action disables the buttons, except the
 * one for contacts.
 */
import type { ReactNode } from 'react'
import { renderIcon, type IconName } from '../../../kit/icons/index.ts'
import { ResultMessage } from './ResultMessage.tsx'
import type { BusinessState } from './useBusiness.ts'

interface ResearchOptionsProps {
  state: BusinessState
  onDive: () => void
  /** Expands the people. Omitted on phones, where they have their own section. */
  onPeople?: (() => void) | undefined
}

/** Buttons that start further research on a business, each with an explanation. */
export function ResearchOptions({ state, onDive, onPeople }: ResearchOptionsProps) {
  const { business, busy } = state
  // The contacts button has no `disabled`, so it stays usable during an action. Filling gaps also
  // needs a website; if that is missing or empty, the button is disabled and its note gives the
  // reason.
  return (
    <>
      <ResultMessage state={state} messageKey="research" />
      <div className="qv-market-options">
        <Option
          icon="refresh"
          title="Refresh business details"
          note="Revisit the website and sources. Existing findings stay available."
          disabled={busy}
          onClick={() => void state.repeatResearch()}
        />
        <Option
          icon="search"
          title="Deep research"
          note="Keywords, advertising, competitors and strategy."
          disabled={busy}
          onClick={onDive}
        />
        {onPeople && (
          <Option
            icon="person"
            title="Find contact details"
            note="Review staff, check emails and optionally request phone numbers."
            onClick={onPeople}
          />
        )}
        <Option
          icon="add"
          title="Fill company data gaps"
          note={
            business.website
              ? 'Use Apollo for missing business information. Confirmation required.'
              : 'A company website is required.'
          }
          disabled={busy || !business.website}
          onClick={() => void state.fillCompanyGaps()}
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

/**
 * `button` holds the props that aren't named here, now `disabled` and `onClick`, and they go
 * straight to the element. A prop added to `OptionProps` has to be picked out here unless it is a
 * valid button attribute.
 */
const Option = ({ icon, title, note, ...button }: OptionProps) => (
  <button type="button" className="qv-market-option qv-shape-container" {...button}>
    {renderIcon(icon)}
    <span>
      <b>{title}</b>
      <small>{note}</small>
    </span>
  </button>
)
