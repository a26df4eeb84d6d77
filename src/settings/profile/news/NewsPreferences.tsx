/*
 * Displays the loaded news topics as checkboxes with a save bar below them. The loaded record
 * supplies the topics, the `explicit` flag and whether the briefing is on, while the ticks and the
 * count of selected topics come from the form. A click on a topic therefore changes only the form
 * through `news.toggle`, and the save bar receives that form. The topics stay editable while the
 * briefing is off.
 */
import { Newspaper } from 'lucide-react'
import {
  CheckboxField,
  FieldGrid,
  HelpPopover,
  HintText,
  Notice,
  RecordOrStatus,
  ActionError,
  Section,
} from '../../../kit/ui/index.ts'
import { ProfileSaveBar } from '../ProfileSaveBar.tsx'
import type { News } from './useNewsPreferences.ts'

/** Section for choosing the news topics of the morning briefing. */
export const NewsPreferences = ({ news }: { news: News }) => (
  <Section toolGroup="pf" icon={<Newspaper />} title="News Preferences">
    <HelpPopover title="News Preferences">
      <HintText>
        Choose the news topics Quorvin should prioritize in your morning briefing email. You can
        also control this from chat — for example:{' '}
        <em>"Use AI, business, and Oregon news in my morning briefing."</em> Changes made in chat
        update this tab automatically.
      </HintText>
    </HelpPopover>
    <RecordOrStatus loadState={news.load} shape="rows">
      {({ categories, explicit, morning_briefing_enabled: isOn }) => (
        <>
          {!isOn && (
            <Notice tone="warning">
              Morning Briefing is currently off. These preferences will be ready if you turn it on;
              saving them does not enable the briefing.
            </Notice>
          )}
          <ActionError>{news.form.error}</ActionError>
          <FieldGrid columns={2}>
            {categories.map(({ key, label, description }) => {
              // Read from the form and not from the record's own `selected`, so that a tick shows
              // before it is saved.
              const isChosen = news.form.values.selected.includes(key)
              // At the limit, only the topics that aren't chosen are disabled. The user can still
              // untick one of the chosen topics, which makes the others available again.
              return (
                <CheckboxField
                  key={key}
                  className="qv-shape-container"
                  label={label}
                  help={description}
                  value={isChosen}
                  disabled={news.isFull && !isChosen}
                  onChange={() => news.toggle(key)}
                />
              )
            })}
          </FieldGrid>
          <ProfileSaveBar
            // The error is already displayed above the topics.
            form={{ ...news.form, error: null }}
            successMessage={news.successMessage}
            idleMessage={`${news.form.values.selected.length} selected · ${explicit ? 'Saved preferences' : 'Recommended defaults'}`}
            saveLabel="Save News Preferences"
          />
        </>
      )}
    </RecordOrStatus>
  </Section>
)
