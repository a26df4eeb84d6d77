/*
 * Renders the tool catalog as sections of checkboxes and reports each change of the selection to
 * the parent. The picker keeps no state: the selected keys come in as a flat list, and a click
 * sends that list through a helper from selection.ts and hands the result to the parent's
 * callback. The same props are passed down from the picker through group and bundle to the single
 * row, so a row behaves the same inside a bundle and outside one. Checkmarks, counters and extra
 * content are worked out again from the list on each render.
 */
import type { ReactNode } from 'react'
import { UiIcon } from '../../../../kit/icons/index.ts'
import { CheckboxField, HintText, Notice, Section } from '../../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../../lib/text.ts'
import type { ToolBundle, ToolGroup, ToolRow } from './catalog.ts'
import {
  countSelectedKeys,
  getVisibleToolGroups,
  toggleToolBundle,
  toggleTool,
  getToolKeysOfGroup,
} from './selection.ts'
import { hasConnectedIntegration } from '../hasConnectedIntegration.ts'
import './tools.css'

interface ToolPickerProps {
  value: readonly string[]
  /**
   * Receives the complete new selection, not just the keys that changed, so the parent can store
   * it as it is. The boxes don't move until the parent passes the new list back as the value.
   */
  onChange: (keys: readonly string[]) => void
  /** Keys of tools to mark as suggested. The picker doesn't select them. */
  suggested: readonly string[]
  maxTools?: number
  /** The user's connections to external services, in the format of the API response. */
  userIntegrations: unknown
  personaName: string
  /**
   * Maps the key of a tool to content that is displayed below the tool while it is selected.
   * Example: `{ review_document: <DocumentBindingPicker … /> }`.
   */
  toolDetails?: Readonly<Record<string, ReactNode>>
}

interface RoutineToolPickerProps extends ToolPickerProps {
  hideGroups?: readonly string[]
}

/** Lets the user choose the tools that a routine may use, in collapsible groups. */
export function RoutineToolPicker({ hideGroups = [], ...pickerProps }: RoutineToolPickerProps) {
  const { value, maxTools } = pickerProps
  return (
    <div className="qv-routine-tool-groups">
      {maxTools && <ToolLimitNotice count={value.length} max={maxTools} />}
      {getVisibleToolGroups(hideGroups).map((group) => (
        <ToolGroupSection key={group.key} group={group} {...pickerProps} />
      ))}
    </div>
  )
}

/**
 * Reaching the limit already counts as a warning: with a maximum of 10, a count of 9 gives the
 * info tone, while 10 or more gives the warning and the request to remove a tool.
 */
const ToolLimitNotice = ({ count, max }: { count: number; max: number }) => (
  <Notice tone={count >= max ? 'warning' : 'info'}>
    <strong>{count}</strong> of <strong>{max}</strong> tools selected (plus reports &amp; findings
    recall, always included).{' '}
    {count >= max && <strong>Maximum reached — remove a tool to add another.</strong>}
  </Notice>
)

function ToolGroupSection({ group, ...pickerProps }: ToolPickerProps & { group: ToolGroup }) {
  const keys = getToolKeysOfGroup(group)
  const count = countSelectedKeys(pickerProps.value, keys)
  return (
    <Section
      title={group.title}
      hint={[count > 0 && `${count} on`, formatCountWithNoun(keys.length, 'tool')]
        .filter(Boolean)
        .join(' · ')}
      hidesTitleFromAssistant
      mountOnOpen
    >
      {group.key === 'playbooks' && (
        <HintText>
          28 industries covered: 8 contract/spec playbooks + 20 practice-knowledge playbooks (640+
          items total). Pick specific playbooks by industry, or use the cross-industry search at the
          top to let the AI pick the right playbook at runtime.
        </HintText>
      )}
      <div className="qv-routine-tool-rows">
        {group.rows.map((row) =>
          'tools' in row ? (
            <ToolBundleRow key={row.label} bundle={row} {...pickerProps} />
          ) : (
            <ToolCheckboxRow key={row.label} tool={row} {...pickerProps} />
          ),
        )}
      </div>
    </Section>
  )
}

function ToolCheckboxRow({ tool, ...pickerProps }: ToolPickerProps & { tool: ToolRow }) {
  const { value, onChange, suggested, maxTools, userIntegrations, personaName, toolDetails } =
    pickerProps
  const { keys, label, hint, integration } = tool
  if (integration && !hasConnectedIntegration(userIntegrations, integration)) return null
  // A row with several keys is on only if all of them are selected. With three of the four Jira
  // keys in the list, the box is unchecked.
  const isOn = keys.every((key) => value.includes(key))
  // Takes the first content found among the row's keys, so a row shows at most one block of
  // details even if several of its keys have an entry.
  const details = isOn && keys.map((key) => toolDetails?.[key]).find(Boolean)
  return (
    <>
      <CheckboxField
        label={<ToolLabel label={label} isSuggested={countSelectedKeys(suggested, keys) > 0} />}
        help={hint?.replace('{persona}', personaName)}
        assistantFieldName="checked"
        value={isOn}
        onChange={(next) => onChange(toggleTool(value, tool, next, maxTools))}
      />
      {details && <div className="qv-routine-tool-more">{details}</div>}
    </>
  )
}

function ToolBundleRow({ bundle, ...pickerProps }: ToolPickerProps & { bundle: ToolBundle }) {
  const { value, onChange, suggested, maxTools } = pickerProps
  // The bundle's state is measured in keys, not rows, so a tool with two keys would add two to the
  // total.
  const keys = bundle.tools.flatMap((tool) => tool.keys)
  const count = countSelectedKeys(value, keys)
  return (
    <div className="qv-routine-tool-bundle">
      <input
        type="checkbox"
        ref={(box) => {
          // React has no attribute for the mixed state, so it is set on the DOM element. The
          // inline callback is a new function on each render, which makes React run it again and
          // keeps the state current; React also calls it with null, hence the check. For six
          // tools, two selected give the mixed state, while none or six clear it.
          if (box) box.indeterminate = count > 0 && count < keys.length
        }}
        aria-label={`All of ${bundle.label}`}
        data-panel-field="allOn"
        checked={count === keys.length}
        onChange={() => onChange(toggleToolBundle(value, bundle.tools, maxTools))}
      />
      <Section
        className="qv-section-quiet"
        title={
          <ToolLabel label={bundle.label} isSuggested={countSelectedKeys(suggested, keys) > 0} />
        }
        hint={`${count} / ${keys.length}`}
        hidesTitleFromAssistant
        mountOnOpen
      >
        {bundle.hint && <HintText>{bundle.hint}</HintText>}
        {bundle.tools.map((tool) => (
          <ToolCheckboxRow key={tool.label} tool={tool} {...pickerProps} />
        ))}
      </Section>
    </div>
  )
}

const ToolLabel = ({ label, isSuggested }: { label: string; isSuggested: boolean }) => (
  <>
    {label}
    {isSuggested && (
      <span title="Suggested">
        {' '}
        <UiIcon name="sparkles" className="qv-text-icon" />
      </span>
    )}
  </>
)
