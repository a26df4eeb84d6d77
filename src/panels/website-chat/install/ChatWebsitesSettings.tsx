/*
 * Lists the websites on which the chat runs, with a form on each to change its business and
 * another form to add a website. The list component owns the loaded settings and passes them down.
 * Saving or adding returns a complete new set of settings, which replaces the loaded data and is
 * then reloaded. Removing returns no settings, so that one website is filtered out of the loaded
 * data instead. Business choices are kept as strings in the forms and converted to an ID or null
 * just before a request.
 */
import { useActionRunner, useForm, useLoad } from '../../../kit/data/index.ts'
import {
  Button,
  confirmAction,
  HelpTrigger,
  List,
  ListOrStatus,
  Notice,
  ActionError,
  Row,
  SelectField,
  TextField,
  useToast,
} from '../../../kit/ui/index.ts'
import {
  addChatWebsite,
  getBusinessOptions,
  getBusinessIdFromOption,
  toBusinessOptionValue,
  loadChatWebsiteSettings,
  removeChatWebsite,
  saveChatWebsiteBusiness,
  type ChatWebsite,
  type ChatWebsiteSettings,
} from './websites.ts'

/**
 * Lets the user choose the websites on which the chat runs, and the business that it represents on
 * each of them.
 */
export function ChatWebsitesSettings() {
  const load = useLoad(['chat websites'], loadChatWebsiteSettings, { reloadOnPageReturn: true })
  const toast = useToast(7000)
  const settings = load.data
  // False while the settings are still loading. The warning below also checks `settings`, so it
  // doesn't appear before the service has answered.
  const canChoose = settings?.business_selection_available ?? false
  // Shared by the rows and the form for new websites, because both requests answer with the full
  // settings rather than just the changed website.
  const showSavedSettingsAndReload = (latestSettings: ChatWebsiteSettings, message: string) => {
    load.setData(() => latestSettings)
    toast(message)
    // Reload, because this response may be outdated if two changes were saved at the same time.
    void load.reload()
  }
  return (
    <section className="qv-chat-websites" aria-label="Websites & businesses">
      <header>
        <h4>2. Websites & businesses</h4>
        <HelpTrigger variant="assistant-help" title="Websites & businesses">
          <p>
            Add each website where the widget runs and choose the business it represents. WordPress
            and embed installations both use these settings. Add www and other subdomains
            separately; the same widget key serves every allowed website. You can choose the primary
            company and the active companies that the account flags as its own businesses. The
            widget uses that business’s public profile, FAQs, pricing permissions and approved
            support topics, and can answer about related owned businesses without mixing their
            facts. Websites added earlier use the primary company until you choose another. A saved
            change applies to the next answer, and a new visitor chat shows the new welcome message.
          </p>
        </HelpTrigger>
      </header>
      {settings && !canChoose && (
        <Notice tone="warning">Business selection needs the widget database update.</Notice>
      )}
      <ListOrStatus
        loadState={load}
        count={settings?.origins.length}
        empty={{ icon: 'globe', title: 'Add a website to enable visitor chat.' }}
      >
        <List>
          {settings?.origins.map((website) => (
            <WebsiteRow
              key={website.id}
              website={website}
              settings={settings}
              onChanged={showSavedSettingsAndReload}
              onRemoved={() => {
                // Edits the current data instead of the `settings` of this render, so that a
                // change made while the request was running isn't undone. With the IDs 3, 5 and 8,
                // removing 5 leaves 3 and 8.
                load.setData((current) => ({
                  ...current,
                  origins: current.origins.filter(({ id }) => id !== website.id),
                }))
                toast('Website removed.')
              }}
            />
          ))}
        </List>
      </ListOrStatus>
      {settings && <NewWebsiteForm settings={settings} onAdded={showSavedSettingsAndReload} />}
    </section>
  )
}

/**
 * `onChanged` receives new settings for the whole list, whereas `onRemoved` gets nothing, as the
 * parent already knows which website the row is for.
 */
interface WebsiteProps {
  website: ChatWebsite
  settings: ChatWebsiteSettings
  onChanged: (latestSettings: ChatWebsiteSettings, message: string) => void
  onRemoved: () => void
}

/**
 * Saving and removing are tracked separately, by `form` and `removal`, but share one place for
 * errors, where an error from saving takes precedence.
 */
function WebsiteRow({ website, settings, onChanged, onRemoved }: WebsiteProps) {
  const { id, origin, company_id, business_available } = website
  const { businesses, business_selection_available: canChoose } = settings
  const removal = useActionRunner()
  // The field holds a string: a `company_id` of 7 becomes "7" and is converted back to 7 on
  // saving, while null makes the round trip as the value for the primary company.
  const form = useForm({ business: toBusinessOptionValue(company_id) }, async ({ business }) => {
    const latestSettings = await saveChatWebsiteBusiness(id, getBusinessIdFromOption(business))
    // Runs after the save has succeeded. If the request fails, the list keeps its earlier
    // settings.
    onChanged(
      latestSettings,
      'Business saved. Start a new visitor chat to see its welcome message.',
    )
    return { business }
  })
  const confirmAndRemoveWebsite = () => {
    const question = `Remove ${origin}? Chat will stop working at this address.`
    if (!confirmAction(question)) return
    // The key "remove" must match the one passed to `removal.getError` below, or a failed removal
    // would show no message.
    void removal.run('remove', origin, async () => {
      await removeChatWebsite(id)
      // Comes after the awaited request, so a website that the service failed to remove stays in
      // the list.
      onRemoved()
    })
  }
  // Passing `company_id` to `getBusinessOptions` keeps a lost business visible: if it is 9 and no
  // business has that ID, the list starts with an "unavailable" option whose value is "9". Without
  // it, the field's value would match no option.
  return (
    <Row
      title={origin}
      note={
        !business_available && (
          <span className="qv-chat-stopped">
            Select an active owned business to restore this website’s chat.
          </span>
        )
      }
      below={
        <form className="qv-chat-website" onSubmit={form.submit}>
          <SelectField
            label="Business represented"
            aria-label={`Business represented on ${origin}`}
            options={getBusinessOptions(businesses, company_id)}
            disabled={!canChoose}
            {...form.field('business')}
          />
          <Button
            type="submit"
            busy={form.saving}
            disabled={!canChoose || !(form.dirty || form.saving)}
          >
            Save business
          </Button>
          <Button busy={removal.busy} onClick={confirmAndRemoveWebsite}>
            Remove website
          </Button>
          <ActionError>{form.error ?? removal.getError('remove')}</ActionError>
        </form>
      }
    />
  )
}

interface NewWebsiteProps {
  settings: ChatWebsiteSettings
  onAdded: (latestSettings: ChatWebsiteSettings, message: string) => void
}

/**
 * Serves both as the initial values and as the values returned after a website was added. The null
 * business stands for the primary company.
 */
const NEW_WEBSITE = { origin: '', business: toBusinessOptionValue(null) }

function NewWebsiteForm({ settings, onAdded }: NewWebsiteProps) {
  const form = useForm(
    NEW_WEBSITE,
    async ({ origin, business }) => {
      // `addChatWebsite` trims the address before sending it. The button applies the same
      // trimming, so an address of just spaces can't be submitted with it.
      onAdded(await addChatWebsite(origin, getBusinessIdFromOption(business)), 'Website added.')
      return NEW_WEBSITE
    },
    { createsRecord: true },
  )
  return (
    <form className="qv-chat-website" onSubmit={form.submit}>
      <TextField
        label="Website address"
        placeholder="https://www.example.com"
        maxLength={255}
        inputMode="url"
        autoCapitalize="off"
        autoCorrect="off"
        spellCheck={false}
        {...form.field('origin')}
      />
      <SelectField
        label="Business represented"
        aria-label="Business for new website"
        options={getBusinessOptions(settings.businesses)}
        disabled={!settings.business_selection_available}
        {...form.field('business')}
      />
      <Button type="submit" tone="primary" busy={form.saving} disabled={!form.values.origin.trim()}>
        Add website
      </Button>
      <ActionError>{form.error}</ActionError>
    </form>
  )
}
