/*
 * Collects one set of totals for a channel and a period, and saves it as a new record. After a
 * successful save the parent's `onSaved` is awaited and the form closes. A failed save keeps the
 * error in the form, and if the outcome is unknown the parent is told as well, because trying
 * again blindly could enter the same totals twice.
 */
import { useEffect, useRef } from 'react'
import { useForm } from '../../../kit/data/index.ts'
import {
  expandAncestorsAndScroll,
  EditForm,
  HintText,
  NumberField,
  SelectField,
  TextField,
} from '../../../kit/ui/index.ts'
import { replaceErrorMessage } from '../../../lib/http.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { isRequestOutcomeUnknown } from '../../../lib/retryIds.ts'
import type { Campaign } from '../campaigns.ts'
import { saveReportedTotals, type ReportedTotals } from './performanceWrites.ts'

/**
 * Null stands for a number the provider didn't report, which differs from a reported 0. It is both
 * the starting state and what the form returns to after a save.
 */
const NO_TOTALS: ReportedTotals = {
  platform_id: '',
  date_from: '',
  date_to: '',
  spend: null,
  impressions: null,
  clicks: null,
  conversions: null,
  notes: '',
}

interface ReportedTotalsFormProps {
  /**
   * Supplies the channel options. Without any platforms the form can't be saved and shows how to
   * add a channel.
   */
  campaign: Campaign
  /** Incremented by each click that should scroll to the top of the form. */
  scrollRequests: number
  /**
   * Awaited before the save counts as finished, so the form stays in its saving state until this
   * settles.
   */
  onSaved: () => Promise<unknown>
  /** Called if the response was lost, because the totals may have been saved anyway. */
  onOutcomeUnknown: () => void
  onClose: () => void
}

/** Form for the totals of an ad report, for providers whose reports can't be imported. */
export function ReportedCampaignTotalsForm(props: ReportedTotalsFormProps) {
  const { campaign, scrollRequests, onSaved, onOutcomeUnknown, onClose } = props
  const { platforms } = campaign
  // The check on `spend` looks at all four numbers. All null is refused, while a spend of 0 with
  // the rest null passes, because 0 is a reported number.
  const form = useForm(
    NO_TOTALS,
    async (totals) => {
      try {
        await saveReportedTotals(campaign.id, totals)
      } catch (failure) {
        // A failure with a known outcome goes to the form unchanged. Only a possibly lost response
        // needs the extra advice below.
        if (!isRequestOutcomeUnknown(failure)) throw failure
        onOutcomeUnknown()
        // Still throws, so that the form isn't cleared or closed and the user can compare the
        // typed numbers with the refreshed results.
        throw replaceErrorMessage(
          failure,
          `${getErrorMessage(failure)} If the connection dropped, refresh the results before trying again.`,
        )
      }
      // Stands outside the `try`, so a failure here isn't mistaken for a lost response to the
      // save.
      await onSaved()
      return NO_TOTALS
    },
    {
      createsRecord: true,
      onSaved: onClose,
      checks: {
        // At least one of the numbers is required. The error is displayed at the first one.
        spend: (spend, { impressions, clicks, conversions }) =>
          [spend, impressions, clicks, conversions].every((figure) => figure === null) &&
          'Enter at least one reported number. Leave missing values blank.',
      },
    },
  )
  const section = useRef<HTMLElement>(null)
  // A counter rather than a flag, so that a repeated click, say from 1 to 2, changes the
  // dependency and scrolls again. At 0 nobody has asked yet, and the page stays where it is.
  useEffect(() => {
    if (scrollRequests > 0) expandAncestorsAndScroll(section.current)
  }, [scrollRequests])
  return (
    <section ref={section} className="qv-campaigns-totals">
      <h3>Enter reported totals</h3>
      <HintText>
        Copy the provider’s numbers exactly. Blank means unknown; zero means the provider reported
        zero. Use a separate period from any existing totals.
      </HintText>
      <EditForm
        form={form}
        label="Enter reported ad totals"
        saveLabel={form.saving ? 'Saving…' : 'Save reported totals'}
        canSave={platforms.length > 0}
        onCancel={onClose}
      >
        <SelectField
          className="qv-field-wide"
          label="Channel"
          required
          {...form.field('platform_id')}
          options={[
            { value: '', label: 'Choose a channel' },
            ...platforms.map(({ id, vendor_name, platform }) => ({
              value: String(id),
              label: vendor_name || platform,
            })),
          ]}
          help={
            platforms.length === 0 &&
            'Add a channel in Brief first. For Yelp, choose Other and enter Yelp as the vendor name.'
          }
        />
        <TextField label="First report date" type="date" required {...form.field('date_from')} />
        <TextField label="Last report date" type="date" required {...form.field('date_to')} />
        <NumberField label="Ad spend" min={0} step={0.01} {...form.field('spend')} />
        <NumberField label="Ad impressions" min={0} step={1} {...form.field('impressions')} />
        <NumberField label="Ad clicks" min={0} step={1} {...form.field('clicks')} />
        <NumberField
          label="Reported results / conversions"
          min={0}
          step={1}
          {...form.field('conversions')}
        />
        <TextField
          className="qv-field-wide"
          label="What do these results measure?"
          maxLength={1000}
          placeholder="Yelp attributed inquiries; USD; not confirmed sales"
          {...form.field('notes')}
        />
      </EditForm>
    </section>
  )
}
