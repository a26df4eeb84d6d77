/*
 * Connects one batch of event drafts to a website and shows it above the site's existing events.
 * The draft cards and buttons change the batch, whose state comes back through a subscription and
 * decides what is locked, which progress is shown and which created events are listed. After a run
 * that sent events, the batch raises a version counter, which makes both event lists load again.
 * In the other direction, the lists report the site's time zone and can copy an event into the
 * batch as a new draft.
 */
import { useEffect, useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useUnsavedWorkTracker, useStore } from '../../../kit/data/index.ts'
import {
  Button,
  HelpTrigger,
  ImageProgress,
  List,
  Notice,
  NewTabLink,
  ActionError,
  Row,
  Section,
  useToast,
} from '../../../kit/ui/index.ts'
import { prepareUploadImage } from '../../../publishing/index.ts'
import { CalendarAutomation } from '../automation/CalendarAutomation.tsx'
import { SitePanelFrame, ViewOnlyHint } from '../sites/SitePanelFrame.tsx'
import { formatSiteDateTime } from '../times/times.ts'
import type { SiteScreenProps } from '../WebsiteManagerPanel.tsx'
import {
  createEventBatchStore,
  hasUnsavedEventDrafts,
  type BatchState,
} from './createEventBatchStore.ts'
import { createDraftFromEvent } from './draft.ts'
import { EventDraftCard } from './EventDraftCard.tsx'
import { EventListSection } from './EventListSection.tsx'
import { generateEventImage } from './generateEventImage.ts'
import { createWebsiteEvent } from './requests.ts'
import './events.css'

/**
 * Only used while events are being created. At other times the tracker gets no question of its own
 * from this screen.
 */
const STOP_QUESTION =
  'Events are still being created. If you leave, any already on the site will stay, but the rest won’t be created. Leave anyway?'

/** Creates events on a website, imports them from calendars, and lists the existing ones. */
export function SiteEvents(props: SiteScreenProps) {
  const { site } = props
  /** Incremented to reload the lists of events. */
  const [eventsVersion, setEventsVersion] = useState(0)
  /** Incremented to expand the section "Create an event". */
  const [openSignal, setOpenSignal] = useState(0)
  /** Empty until one of the event lists below has loaded, because their response contains it. */
  const [siteTimeZone, setSiteTimeZone] = useState('')
  const toast = useToast(5000, 'Dismiss confirmation')
  // The initializer function runs once, so the drafts survive every later render. The functions
  // inside keep the `site.id` of the first render, so showing another site requires a new instance
  // of this component.
  const [batch] = useState(() =>
    createEventBatchStore({
      makeImage: (key, imageRequest, onSaved) =>
        generateEventImage(site.id, key, imageRequest, onSaved),
      createEvent: (event, image) => createWebsiteEvent(site.id, event, image),
      prepareImage: prepareUploadImage,
      // The updater form matters because this function is created in the first render. Reading
      // `eventsVersion` here would give 0 each time, so the counter would stay at 1 after the
      // second batch and the lists would not reload.
      onCreated: () => setEventsVersion((count) => count + 1),
    }),
  )
  // The batch lives outside React state. This subscription is what renders the screen again when a
  // draft, a step or a result changes.
  const batchState = useStore(batch)
  // Stop creating events on the website when the user leaves this screen.
  useEffect(() => () => batch.stop(), [batch])
  // True while images are generated as well as while events are created.
  const isBusy = batchState.runningStep !== null
  // The check reads the batch at the moment it is called, not the state captured by the last
  // render.
  useUnsavedWorkTracker(() => hasUnsavedEventDrafts(batch.getState()), {
    question: batchState.isCreating ? STOP_QUESTION : undefined,
  })
  usePanelAdapter({ view: 'website:events', selected: { site_id: site.id } })

  // Locks the drafts and the copy buttons of the lists. The button that creates events doesn't use
  // it, because it shows a running task as busy and not just as disabled.
  const isLocked = isBusy || !site.can_work
  // Going back is refused while a step is running, since leaving would unmount the screen and stop
  // the batch halfway through the remaining dates.
  const handleBack = () => {
    if (isBusy) toast('Stop the batch and wait for its current request before leaving.', 'warning')
    else props.goTo('dashboard', site)
  }
  return (
    <SitePanelFrame
      screen={props}
      title={`Events for ${site.site_name}`}
      scrollKey={`events ${site.id}`}
      onBack={handleBack}
      onRefresh={() => setEventsVersion((count) => count + 1)}
    >
      <ViewOnlyHint site={site} />
      <Section title="Create an event" openSignal={openSignal}>
        <div className="qv-site-event-form">
          {batchState.drafts.map((draft, index) => (
            <EventDraftCard
              key={draft.uid}
              siteId={site.id}
              draft={draft}
              index={index + 1}
              isOnly={batchState.drafts.length === 1}
              isLocked={isLocked}
              batch={batch}
            />
          ))}
          <div className="qv-site-event-buttons">
            <Button icon="add" disabled={isLocked} onClick={() => batch.add()}>
              Add another event
            </Button>
            <HelpTrigger variant="assistant-help" title="Event settings">
              Draft saves in WordPress admin. Publish makes the event live. Enter dates and times in
              the website’s configured timezone.
            </HelpTrigger>
          </div>
          <EventCreationProgress batchState={batchState} onStop={batch.stop} />
          <Button
            tone="primary"
            busy={isBusy}
            disabled={!site.can_work}
            onClick={() => void batch.createVerifiedEvents()}
          >
            {isBusy ? 'Working…' : 'Create verified events'}
          </Button>
        </div>
      </Section>
      {batchState.createdEvents.length > 0 && (
        <Section title={`Created events (${batchState.createdEvents.length})`} initiallyOpen>
          <List>
            {batchState.createdEvents.flatMap(({ occurrenceId, message, events }) => {
              // If the service has confirmed the event without returning its details, only show the
              // message.
              if (events.length === 0) return <Row key={occurrenceId} title={message} />
              // One confirmed date can return several events, so the row key joins the ID of the
              // occurrence with that of the event. The time zone may still be empty here if no
              // list has loaded yet.
              return events.map(({ id, title, start, all_day: isAllDay, url }) => (
                <Row
                  key={`${occurrenceId} ${id}`}
                  title={title}
                  note={formatSiteDateTime(start, siteTimeZone, isAllDay)}
                  endContent={
                    <HelpTrigger variant="assistant-help" title="Creation details">
                      {message}
                    </HelpTrigger>
                  }
                  actions={url && <NewTabLink href={url}>View event</NewTabLink>}
                />
              ))
            })}
          </List>
        </Section>
      )}
      <CalendarAutomation siteId={site.id} disabled={!site.can_work} toast={toast} />
      {(['upcoming', 'past'] as const).map((scope) => (
        <EventListSection
          key={scope}
          siteId={site.id}
          scope={scope}
          eventsVersion={eventsVersion}
          canUseAsStartingPoint={!isLocked}
          onTimeZoneLoaded={setSiteTimeZone}
          onUseAsStartingPoint={(event) => {
            // Adding a draft with content also removes the untouched ones, so the copy takes the
            // place of the blank form instead of appearing below it.
            batch.add(createDraftFromEvent(event))
            // A counter can signal repeatedly: if the user collapses the section after the first
            // copy, going from 1 to 2 is a new signal, while a flag would already be true.
            setOpenSignal((count) => count + 1)
            toast(
              'Copied into a new unsaved draft. Choose new dates; the original event is unchanged.',
            )
          }}
        />
      ))}
    </SitePanelFrame>
  )
}

/**
 * Shows which step of creating events or images is running, and the result or error of the last
 * one.
 */
function EventCreationProgress(props: { batchState: BatchState; onStop: () => void }) {
  const { batchState, onStop } = props
  // The status and the error outlive their step: they stay visible until the next task clears
  // them. Stopping only takes effect between requests, so the button remains visible but disabled
  // while the current one finishes.
  const { runningStep, isStopping, status, error } = batchState
  return (
    <div className="qv-site-event-progress">
      {runningStep !== null && (
        <>
          <ImageProgress label={runningStep} note="Keep this panel open until it has finished." />
          <Button size="small" disabled={isStopping} onClick={onStop}>
            {isStopping
              ? 'Stopping after the current request finishes…'
              : 'Stop after current request'}
          </Button>
        </>
      )}
      <ActionError>{error}</ActionError>
      {status && !error && <Notice tone="success">{status}</Notice>}
    </div>
  )
}
