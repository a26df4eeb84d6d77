import { SelectField } from '../../../kit/ui/index.ts'
import type { Configuration } from './useDashboardConfiguration.ts'

const LAYOUT_FIELDS = [
  {
    name: 'layout_columns',
    assistantFieldName: 'layoutColumns',
    label: 'Desktop columns',
    help: 'Three columns show detailed widgets across a wide screen; one column restores the compact classic status and action list.',
    options: [
      { value: 3, label: '3 columns (recommended)' },
      { value: 2, label: '2 columns' },
      { value: 1, label: '1 column (classic)' },
    ],
  },
  {
    name: 'mobile_layout',
    assistantFieldName: 'mobileLayout',
    label: 'Mobile layout',
    help: 'Compact uses the original one-column status and action list. Detailed keeps the larger swipe-card view.',
    options: [
      { value: 'compact', label: 'Compact list (recommended)' },
      { value: 'detailed', label: 'Detailed swipe cards' },
    ],
  },
  {
    name: 'desktop_greeting',
    assistantFieldName: 'desktopGreeting',
    label: 'Desktop greeting',
    help: 'Keep the large centered welcome or place a smaller single-line greeting on the left side of the Dashboard control bar.',
    options: [
      { value: 'full', label: 'Full centered (default)' },
      { value: 'compact', label: 'Compact control bar' },
    ],
  },
  {
    name: 'mobile_greeting',
    assistantFieldName: 'mobileGreeting',
    label: 'Phone & tablet greeting',
    help: 'Full keeps the centered welcome by default. Compact uses a smaller single-line page header above Getting Started and the Dashboard.',
    options: [
      { value: 'full', label: 'Full centered (default)' },
      { value: 'compact', label: 'Compact page header' },
    ],
  },
] as const

/** Section for selecting the dashboard's columns, its greeting and other parts of its layout. */
export function DashboardLayoutFields({ configuration }: { configuration: Configuration }) {
  const { preferences, choices } = configuration
  const { values, canChange, change } = choices
  return (
    <section aria-label="Customize Layout">
      <h3>Customize Layout</h3>
      <div className="qv-configure-layout">
        {LAYOUT_FIELDS.map(({ name, options, ...selectProps }) => (
          <SelectField<string | number>
            key={name}
            {...selectProps}
            value={values[name]}
            onChange={(value) => change({ [name]: value })}
            options={options}
            aria-disabled={!canChange || undefined}
          />
        ))}
        <SelectField
          label="Calendar & reminder window"
          help="Controls how far ahead this Dashboard widget reads."
          assistantFieldName="calendarHorizon"
          value={values.calendar_horizon_weeks}
          onChange={(weeks) => change({ calendar_horizon_weeks: weeks })}
          options={preferences.calendar_horizon_options.map((weeks) => ({
            value: weeks,
            label: formatWeeksAhead(weeks),
          }))}
          aria-disabled={!canChange || undefined}
        />
      </div>
    </section>
  )
}

const formatWeeksAhead = (weeks: number) => (weeks === 1 ? 'Next week' : `Next ${weeks} weeks`)
