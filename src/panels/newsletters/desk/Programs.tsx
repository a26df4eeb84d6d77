import { Button, ListOrStatus } from '../../../kit/ui/index.ts'
import {
  AutomaticScheduleSetup,
  NEWSLETTER_PROGRAMS,
  ProgramCards,
} from '../../../publishing/index.ts'
import { getWorkAccessButtonProps, type NewsletterViewProps } from './viewProps.ts'
import { ViewHeading } from './ViewHeading.tsx'

/**
 * Lists the schedules on which newsletters are created automatically, with a form to set up another
 * one.
 */
export const Programs = ({
  newsletterData,
  audience,
  reloadNewsletterData,
  canWork,
  prefillChatInput,
  onOpenProgram,
}: NewsletterViewProps) => (
  <>
    {canWork && (
      <AutomaticScheduleSetup
        channel="mailchimp"
        listId={audience?.id}
        onStarted={reloadNewsletterData}
      />
    )}
    <ViewHeading
      title={NEWSLETTER_PROGRAMS.title}
      about="Your newsletter schedules."
      action={
        <Button
          size="small"
          icon="chat"
          {...getWorkAccessButtonProps(canWork)}
          onClick={() =>
            prefillChatInput('Create a recurring Mailchimp newsletter program for me.')
          }
        >
          Start in chat
        </Button>
      }
    />
    <ListOrStatus
      count={newsletterData.programs.length}
      empty={{
        icon: 'calendar',
        title: 'No recurring newsletter program yet',
        text: 'Plan it with Quorvin so the audience, cadence, automatic sending permission, input policy, and end date are recorded safely.',
      }}
    >
      <ProgramCards
        programKind={NEWSLETTER_PROGRAMS}
        programs={newsletterData.programs}
        onOpen={onOpenProgram}
      />
    </ListOrStatus>
  </>
)
