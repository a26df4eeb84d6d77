/*
 * Lays out the details of a business as parts in a fixed order: result messages, save preview,
 * research options, people, then the overview with the findings. Which parts are open comes from
 * `sections`, while messages and the save preview come from `businessActions`, so neither is
 * stored here. The save preview is shown for as long as `savePreview` is set; the other parts
 * collapse with an animation and keep their children once opened.
 */
import { useEffect, useRef, type ReactNode } from 'react'
import { useHasEverBeenTrue } from '../../../kit/data/index.ts'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import { expandAncestorsAndScroll, IconButton } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { ActionResultMessage } from './ActionResultMessage.tsx'
import { BusinessPeople } from './BusinessPeople.tsx'
import { BusinessResearchOptions } from './BusinessResearchOptions.tsx'
import type { SavePreview } from './savePreview.ts'
import { SaveContactsList, SaveLeadOptions } from './LeadAndContactOptions.tsx'
import { scrollIntoViewWhileAnimating } from './scrollIntoViewWhileAnimating.ts'
import type { BusinessActions } from './useBusinessActions.ts'
import type { ExpandedSections } from './useExpandedSections.ts'

/**
 * Phones get this layout too while the business has no id, so the code here can't assume a wide
 * screen.
 */
interface WideBusinessDetailsProps {
  businessActions: BusinessActions
  sections: ExpandedSections
  isForLeads: boolean
  overview: ReactNode
  /**
   * Undefined if the business has no deep dive. The overview is then alone in its part.
   */
  findings: ReactNode
  /**
   * Has no effect while the business has no id, because the caller checks for one first.
   */
  onStartDeepResearch: () => void
}

/** Details of a business on wide screens. Several sections can be expanded at the same time. */
export function WideBusinessDetails({
  businessActions,
  sections,
  isForLeads,
  overview,
  findings,
  onStartDeepResearch,
}: WideBusinessDetailsProps) {
  // A load started from the people part must use the error key that is displayed first below.
  // Under a phone key such as `contacts-load-error`, neither message in this component would show
  // the failure.
  const { runner, savePreview, loadSavePreview } = businessActions
  return (
    <>
      <ActionResultMessage runner={runner} messageKey="save-preview-load-error" mayBeOutOfView />
      {/* The research options show this message themselves. */}
      {!sections.areResearchOptionsOpen && (
        <ActionResultMessage runner={runner} messageKey="research" />
      )}
      {savePreview && (
        <SavePreviewSection
          businessActions={businessActions}
          savePreview={savePreview}
          isForLeads={isForLeads}
        />
      )}
      <CollapsibleBusinessSection open={sections.areResearchOptionsOpen}>
        <BusinessResearchOptions
          businessActions={businessActions}
          onStartDeepResearch={onStartDeepResearch}
          onTogglePeople={sections.togglePeople}
        />
      </CollapsibleBusinessSection>
      <CollapsibleBusinessSection open={sections.arePeopleOpen}>
        <BusinessPeople
          businessActions={businessActions}
          isForLeads={isForLeads}
          isVisible={sections.arePeopleOpen}
          onOpenSavePreview={() => void loadSavePreview({ errorKey: 'save-preview-load-error' })}
        />
      </CollapsibleBusinessSection>
      <CollapsibleBusinessSection
        open={sections.isBusinessExpanded}
        scrollsIntoView={sections.scrollsToOverview}
      >
        {overview}
        {findings}
      </CollapsibleBusinessSection>
    </>
  )
}

interface CollapsibleSectionProps {
  open: boolean
  /**
   * Whether to scroll this part into view when it expands. Needed if the part is displayed below
   * others.
   */
  scrollsIntoView?: boolean
  children: ReactNode
}

/**
 * Collapsible part of a business's details. Its children are mounted when it's first expanded, and
 * then stay mounted.
 */
function CollapsibleBusinessSection({
  open,
  scrollsIntoView = false,
  children,
}: CollapsibleSectionProps) {
  // Stays true after the first opening, so the children keep their state and remain visible while
  // the part collapses. Before that, the part contains only the marker span.
  const hasBeenOpen = useHasEverBeenTrue(open)
  // Empty marker at the top of the part. It's rendered even when the children aren't, so the
  // effect can reach the surrounding element through its parent.
  const start = useRef<HTMLSpanElement>(null)
  useEffect(() => {
    const section = start.current?.parentElement
    // A part that is already open when it mounts passes this check as well, so it scrolls without
    // a click if `scrollsIntoView` is set.
    if (!open || !scrollsIntoView || !section) return undefined
    // The returned value becomes the effect's cleanup. React runs it when `open` or
    // `scrollsIntoView` changes and when the part unmounts.
    return scrollIntoViewWhileAnimating(start.current, [section])
  }, [open, scrollsIntoView])
  return (
    <AnimatedCollapse open={open} keepMounted className="qv-market-part">
      <span ref={start} className="qv-market-part-start" />
      {hasBeenOpen && children}
    </AnimatedCollapse>
  )
}

interface SavePreviewSectionProps {
  businessActions: BusinessActions
  savePreview: SavePreview
  isForLeads: boolean
}

/**
 * The lead options need both `isForLeads` and `lead_allowed`, but the contacts are listed in every
 * case, also for competitors and when the linked lead is unavailable. Without contacts, a hint
 * appears above the list.
 */
function SavePreviewSection({ businessActions, savePreview, isForLeads }: SavePreviewSectionProps) {
  const { savePreviewLoadCount, closeSavePreview } = businessActions
  const { contacts, lead_allowed, lead_unavailable } = savePreview
  return (
    <section className="qv-market-review" aria-label="Save / review updates">
      {/* The button that opens this section may be far below it. Each click changes the key, which
          remounts the header and scrolls it into view again. */}
      <header key={savePreviewLoadCount} ref={expandAncestorsAndScroll} data-qv-panel-controls="">
        <h4>Save / review updates</h4>
        <IconButton
          icon="close"
          label="Close update review"
          title="Close"
          data-qv-panel-control="close"
          data-qv-shape-preserve=""
          onClick={closeSavePreview}
        />
      </header>
      <p>Choose what to save. Existing fields change only when you select them here.</p>
      {isForLeads && lead_allowed && (
        <SaveLeadOptions businessActions={businessActions} savePreview={savePreview} />
      )}
      {lead_unavailable && (
        <p>
          This linked lead is unavailable. Review it in Lead Tracker; Contacts remain available
          below.
        </p>
      )}
      <h5>Contacts · {formatCountWithNoun(contacts.length, 'person', 'people')} found</h5>
      {contacts.length === 0 && <p>Use Find contact details to discover people first.</p>}
      <SaveContactsList
        businessActions={businessActions}
        savePreview={savePreview}
        isForLeads={isForLeads}
      />
    </section>
  )
}
