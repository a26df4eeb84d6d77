import { ArrowDown, ArrowUp } from 'lucide-react'
import { CheckboxField, IconButton } from '../../../kit/ui/index.ts'
import { PlainList } from '../../../kit/ui/lists/PlainList.tsx'
import type { Configuration } from './useDashboardConfiguration.ts'
import { moveEntry, toggleEntryUnlessLast } from './order.ts'

// `listName` is the field of `Choices` that contains the device's modules.
const DEVICES = [
  {
    listName: 'modules',
    deviceLabel: 'Desk',
    labelSuffix: 'on desktop',
    assistantFieldName: 'checked',
  },
  {
    listName: 'mobile_modules',
    deviceLabel: 'Mobile',
    labelSuffix: 'on mobile',
    assistantFieldName: 'mobileChecked',
  },
] as const

/**
 * Section for selecting and ordering the dashboard's modules, separately for desktop and mobile.
 */
export function DashboardModuleFields({ configuration }: { configuration: Configuration }) {
  const { preferences, choices } = configuration
  // While `canChange` is false, `change` does nothing, so clicks don't have to be checked here.
  const { values, canChange, change } = choices
  return (
    <section aria-label="Dashboard modules">
      <h3>Dashboard modules</h3>
      <p>Choose desktop and mobile independently. Desktop arrows set desktop order.</p>
      <PlainList className="qv-configure-modules">
        {preferences.available_modules.map(({ key, label, description }) => (
          <li key={key} aria-label={label}>
            {/* Clicking the text toggles the module on desktop. Keyboard users can use the checkbox
                next to it. */}
            {/* oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/no-static-element-interactions */}
            <div onClick={() => change({ modules: toggleEntryUnlessLast(values.modules, key) })}>
              <b>{label}</b>
              <span>{description}</span>
            </div>
            {DEVICES.map(({ listName, deviceLabel, labelSuffix, assistantFieldName }) => {
              const selected = values[listName]
              const index = selected.indexOf(key)
              const moveModule = (step: -1 | 1) =>
                change({ [listName]: moveEntry(selected, key, step) })
              return (
                <div key={listName} role="group" aria-label={`${label} ${labelSuffix}`}>
                  <CheckboxField
                    label={deviceLabel}
                    assistantFieldName={assistantFieldName}
                    value={index >= 0}
                    onChange={() => change({ [listName]: toggleEntryUnlessLast(selected, key) })}
                    aria-disabled={!canChange || undefined}
                  />
                  {index >= 0 && (
                    <>
                      <IconButton
                        icon={<ArrowUp size={18} />}
                        label={`Move ${label} up ${labelSuffix}`}
                        disabled={!canChange || index === 0}
                        onClick={() => moveModule(-1)}
                      />
                      <IconButton
                        icon={<ArrowDown size={18} />}
                        label={`Move ${label} down ${labelSuffix}`}
                        disabled={!canChange || index === selected.length - 1}
                        onClick={() => moveModule(1)}
                      />
                    </>
                  )}
                </div>
              )
            })}
          </li>
        ))}
      </PlainList>
    </section>
  )
}
