/*
 * Lets the user create, copy and delete the tracking links of one campaign. The form and the list
 * share the loaded `links`: after the service has confirmed a write, the loaded list is patched
 * directly, so the change shows without waiting for a reload. A failed save is reported inside the
 * form, and a failed deletion below the row it belongs to.
 */
import { useActionRunner, useForm, useLoad } from '../../../kit/data/index.ts'
import {
  Button,
  CopyButton,
  FieldGrid,
  IconButton,
  List,
  ListOrStatus,
  ActionError,
  Row,
  Section,
  TextField,
} from '../../../kit/ui/index.ts'
import { useReloadOnPanelRefresh, type SectionContext } from '../sectionContext.ts'
import {
  createTrackingLink,
  deleteTrackingLink,
  loadTrackingLinks,
  type LinkDraft,
  type TrackingLink,
} from './links.ts'

/**
 * Leaves out the UTM fields, so they stay missing from the request until the user edits them. It
 * is both the initial value of the form and the value it returns to after a save.
 */
const NEW_LINK: LinkDraft = { label: '', destination_url: '' }

/**
 * Form that creates links with tracking labels, and a list of these links. The labels show which ad
 * a visit comes from.
 */
export function TrackingLinks({ sectionContext }: { sectionContext: SectionContext }) {
  const { campaign, toast } = sectionContext
  // The campaign ID is part of the key, so the links of two campaigns are never mixed up.
  const links = useLoad(
    ['campaign links', campaign.id],
    (signal) => loadTrackingLinks(campaign.id, signal),
    { reloadOn: ['campaigns'] },
  )
  useReloadOnPanelRefresh(sectionContext, links)
  const action = useActionRunner()
  // The kept form is looked up by the name 'link' in the section context, so another form in that
  // context needs a different name.
  const form = useForm<LinkDraft>(
    NEW_LINK,
    async (draft) => {
      // Must come first: if the request fails, the lines below are skipped, so no link is listed,
      // no success message appears and the entries aren't replaced by `NEW_LINK`.
      const link = await createTrackingLink(campaign.id, draft)
      // Puts the new link on top and drops an entry with the same ID, in case the list already
      // contains it. For example, saving link 7 turns the IDs 7, 5 into 7, 5 and not 7, 7, 5,
      // which would give two rows the same React key.
      links.setData((current) => [link, ...current.filter(({ id }) => id !== link.id)])
      toast(`Saved UTM link “${link.label}”.`)
      // Empty the form for the next link.
      return NEW_LINK
    },
    { createsRecord: true, keptForm: sectionContext.keptForms.getOrCreate('link') },
  )
  // The form has `noValidate`, so the browser doesn't enforce `required`; this check disables the
  // button instead. A label of only spaces trims to '' and counts as missing. The trimmed text is
  // only used for the check.
  const hasRequiredValues =
    form.values.label.trim() !== '' && form.values.destination_url.trim() !== ''
  // `value` has to follow the spread to take precedence over a value from `form.field`. The
  // fallback turns a missing UTM field into '', which keeps the input controlled from the start.
  const getFieldProps = (name: keyof LinkDraft) => ({
    ...form.field(name),
    value: form.values[name] ?? '',
    assistantFieldName: `trackingLink.${name}`,
  })
  // The key, such as "link 7", must match the one passed to `isBusy` and `getError` in the list,
  // or the row would show neither its progress nor its error.
  const removeTrackingLink = ({ id, label }: TrackingLink) =>
    void action.run(`link ${id}`, label, async () => {
      // The row is only removed after the service has confirmed the deletion. If the request
      // fails, the row stays, and the error has a place to appear.
      await deleteTrackingLink(campaign.id, id)
      links.setData((current) => current.filter((link) => link.id !== id))
      toast('Removed the Campaign UTM link.')
    })
  return (
    <>
      {/* No browser validation, because the service decides which URLs are valid. */}
      <form
        className="qv-campaigns-box qv-shape-container"
        aria-label="Create a tracking link"
        noValidate
        onSubmit={form.submit}
      >
        <h3>Create a tracking link</h3>
        <FieldGrid columns={2}>
          <TextField
            label="Link name"
            required
            placeholder="e.g. Google Search — Headline A"
            {...getFieldProps('label')}
          />
          <TextField
            label="Website page"
            required
            type="url"
            placeholder="https://brightwater.example/spring-offer"
            {...getFieldProps('destination_url')}
          />
          <TextField
            label="Source (where it appears)"
            placeholder="e.g. google, facebook, newsletter"
            {...getFieldProps('utm_source')}
          />
          <TextField
            label="Medium (type of traffic)"
            placeholder="e.g. cpc, social, email"
            {...getFieldProps('utm_medium')}
          />
        </FieldGrid>
        <Section title="Optional tracking details" hidesTitleFromAssistant>
          <FieldGrid columns={2}>
            <TextField
              label="Keyword (optional)"
              placeholder="e.g. local-delivery"
              {...getFieldProps('utm_term')}
            />
            <TextField
              label="Creative variant (optional)"
              placeholder="e.g. headline-a"
              {...getFieldProps('utm_content')}
            />
          </FieldGrid>
        </Section>
        <ActionError>{form.error}</ActionError>
        <Button type="submit" tone="primary" busy={form.saving} disabled={!hasRequiredValues}>
          {form.saving ? 'Saving…' : 'Save tracking link'}
        </Button>
      </form>
      <ListOrStatus
        loadState={links}
        count={links.data?.length}
        empty={{ icon: 'link', title: 'No UTM URLs saved yet.' }}
      >
        <List>
          {links.data?.map((link) => {
            // Looked up per link, so a failed deletion of link 7 shows nothing below link 5.
            const error = action.getError(`link ${link.id}`)
            return (
              <Row
                key={link.id}
                title={link.label}
                note={<code className="qv-campaigns-address">{link.final_url}</code>}
                endContent={
                  <>
                    <CopyButton text={link.final_url} label={`Copy ${link.label}`} />
                    <IconButton
                      icon="delete"
                      label={`Delete ${link.label}`}
                      busy={action.isBusy(`link ${link.id}`)}
                      onClick={() => removeTrackingLink(link)}
                    />
                  </>
                }
                below={error && <ActionError onDismiss={action.clearError}>{error}</ActionError>}
              />
            )
          })}
        </List>
      </ListOrStatus>
    </>
  )
}
