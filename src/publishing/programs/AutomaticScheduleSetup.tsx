import {
  Button,
  CheckboxGroupField,
  CheckboxField,
  FieldGrid,
  FieldGroup,
  HelpTrigger,
  HintText,
  ActionError,
  Section,
  SelectField,
  TextAreaField,
} from '../../kit/ui/index.ts'
import { BUSINESS_WEEKDAYS, formatDate, getTimeZones } from '../../lib/time.ts'
import { EditorialProgress } from '../EditorialProgress.tsx'
import { ImageStyleSection } from '../images/ImageStyleSection.tsx'
import type { PlanTarget, Schedule } from './schedule.ts'
import { TimezoneSelect } from './TimezoneSelect.tsx'
import { useScheduleForm, type TopicProposal } from './useScheduleForm.ts'
import './schedule.css'

const TEXTS = {
  wordpress: {
    plural: 'blog posts',
    place: 'a website',
    publish: 'Publish',
    singular: 'article',
    issue: 'article',
    images: 'Uses this website’s saved brand and image settings.',
  },
  mailchimp: {
    plural: 'newsletters',
    place: 'an audience',
    publish: 'Send',
    singular: 'newsletter',
    issue: 'issue',
    images:
      'Choose a Quorvin email template as your audience default in Templates first. Its logo and other images are preserved; fresh artwork is added at the top.',
  },
}

interface AutomaticScheduleSetupProps extends PlanTarget {
  /** Called when a plan has started, so that the list of programs can be reloaded. */
  onStarted: () => unknown
}

/**
 * Form for starting a recurring plan. The user describes the content, the service suggests topics,
 * and the plan starts with the selected topics. Selecting another website or audience resets the
 * form.
 */
export function AutomaticScheduleSetup({ onStarted, ...target }: AutomaticScheduleSetupProps) {
  const texts = TEXTS[target.channel]
  const targetId = target.channel === 'wordpress' ? target.siteId : target.listId
  return (
    <Section title={`Set up automatic ${texts.plural}`} icon="calendar" mountOnOpen>
      {targetId ? (
        <PublishingScheduleForm key={targetId} {...target} onStarted={onStarted} />
      ) : (
        <p>Choose {texts.place} first.</p>
      )}
    </Section>
  )
}

function PublishingScheduleForm({ onStarted, ...target }: AutomaticScheduleSetupProps) {
  const texts = TEXTS[target.channel]
  const { form, proposal, selectTopics, suggestTopics, isSuggesting, suggestionError } =
    useScheduleForm(target, onStarted)
  const { values } = form
  const hasImageStyle = target.channel === 'mailchimp' && values.generate_image
  const isBusy = isSuggesting || form.saving
  // Disable the fields while topics are loading, because the topics wouldn't match a changed
  // description.
  const getFieldProps = <Name extends keyof Schedule>(name: Name) => ({
    ...form.field(name),
    disabled: isSuggesting,
  })
  return (
    <div className="qv-schedule">
      <FieldGrid columns={2}>
        <TextAreaField
          {...getFieldProps('brief')}
          className="qv-field-wide"
          label="What should Quorvin write about?"
          rows={3}
          placeholder="Beginner tips, advanced techniques, and fresh ideas for our customers"
        />
        <SelectField {...getFieldProps('frequency')} label="Repeat" options={FREQUENCIES} />
        <FieldGroup label="Day" className="qv-schedule-choices">
          {values.frequency === 'monthly' && (
            <SelectField
              {...getFieldProps('ordinal')}
              label="Week of month"
              hideLabel
              options={WEEKS}
            />
          )}
          <SelectField {...getFieldProps('weekday')} label="Day" hideLabel options={WEEKDAYS} />
        </FieldGroup>
        <FieldGroup label={`${texts.publish} at`} className="qv-schedule-choices">
          <SelectField {...getFieldProps('hour')} label="Hour" hideLabel options={HOURS} />
          <SelectField {...getFieldProps('minute')} label="Minute" hideLabel options={MINUTES} />
          <SelectField {...getFieldProps('half')} label="AM or PM" hideLabel options={HALVES} />
        </FieldGroup>
        <TimezoneSelect {...getFieldProps('timezone')} zones={getTimeZones()} disabled={isBusy} />
        <SelectField
          {...getFieldProps('approval_mode')}
          label="Approval"
          options={[
            { value: 'standing', label: `${texts.publish} automatically — no approval each time` },
            { value: 'approve_each', label: `Ask me to approve each ${texts.singular}` },
          ]}
        />
      </FieldGrid>
      <div className="qv-schedule-images">
        <CheckboxField
          {...getFieldProps('generate_image')}
          label={`Generate a fresh image for each ${texts.issue}`}
        />
        <HelpTrigger variant="assistant-help" title="Automatic images">
          <p>No separate image approval.</p>
          <p>{texts.images}</p>
        </HelpTrigger>
      </div>
      {hasImageStyle && (
        <ImageStyleSection
          value={values.image_options}
          disabled={isBusy}
          onChange={(image_options) => form.change({ image_options })}
        />
      )}
      <Section title="More options">
        <SelectField
          {...getFieldProps('prepare_days_ahead')}
          label="Prepare content ahead"
          options={DAYS_AHEAD}
        />
        {hasImageStyle && (
          <TextAreaField
            {...getFieldProps('image_guidance')}
            label="Image style (optional)"
            placeholder="Warm natural photos. Vary the setting and composition for each topic. No invented people or products."
          />
        )}
      </Section>
      <Button
        tone={proposal ? 'secondary' : 'primary'}
        busy={isSuggesting}
        disabled={isBusy || values.brief.trim().length < 10}
        onClick={() => void suggestTopics()}
      >
        Suggest topics
      </Button>
      {proposal && (
        <>
          <TopicChoice
            proposal={proposal}
            approvalMode={values.approval_mode}
            contentName={texts.singular}
            disabled={isBusy}
            onChange={selectTopics}
          />
          <Button
            tone="primary"
            busy={form.saving}
            disabled={isBusy || proposal.selectedTopics.length === 0}
            onClick={() => void form.submit()}
          >
            Approve topics & start
          </Button>
        </>
      )}
      <EditorialProgress
        isActive={isBusy}
        label={isSuggesting ? 'Suggesting varied topics…' : 'Saving your schedule…'}
      />
      <ActionError>{suggestionError}</ActionError>
      <ActionError>{form.error}</ActionError>
    </div>
  )
}

interface TopicChoiceProps {
  proposal: TopicProposal
  approvalMode: Schedule['approval_mode']
  /** What the plan publishes: "article" or "newsletter". */
  contentName: string
  disabled: boolean
  onChange: (selectedTopics: string[]) => void
}

/** Lets the user choose among the suggested topics, and says what happens once the plan starts. */
function TopicChoice(props: TopicChoiceProps) {
  const { proposal, approvalMode, contentName, disabled, onChange } = props
  const { plan, selectedTopics } = proposal
  const isAutomatic = approvalMode === 'standing'
  return (
    <>
      <CheckboxGroupField
        className="qv-schedule-topics"
        label="Choose the topics you want"
        assistantFieldName="topics"
        options={[...new Set(plan.topics)]}
        disabled={disabled}
        value={selectedTopics}
        onChange={onChange}
      />
      <p className="qv-schedule-note">
        {isAutomatic ? 'Automatic publishing/sending' : 'Approval required for each issue'}
        {` · Plan runs through ${formatDate(plan.authorization_expires_at)}.`}
      </p>
      {isAutomatic && (
        <HintText>We won’t ask for approval before each {contentName} goes out.</HintText>
      )}
    </>
  )
}

const createNumberedOptions = (labels: readonly string[]) =>
  labels.map((label, index) => ({ value: index + 1, label }))

const FREQUENCIES = [
  { value: 'weekly', label: 'Every week' },
  { value: 'monthly', label: 'Every month' },
] as const
const WEEKS = createNumberedOptions(['First', 'Second', 'Third', 'Fourth', 'Last'])
const WEEKDAYS = createNumberedOptions(BUSINESS_WEEKDAYS.map(({ label }) => label))
const HOURS = createNumberedOptions(Array.from({ length: 12 }, (_, index) => String(index + 1)))
const MINUTES = ['00', '15', '30', '45']
const HALVES = ['AM', 'PM'] as const
const DAYS_AHEAD = [
  { value: 7, label: '1 week' },
  { value: 30, label: '1 month' },
  { value: 60, label: '2 months' },
  { value: 90, label: '3 months' },
]
