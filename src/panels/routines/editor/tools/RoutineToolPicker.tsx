import type { ReactNode } from 'react'
import { UiIcon } from '../../../../kit/icons/index.ts'
import { CheckboxField, Hint, Notice, Section } from '../../../../kit/ui/index.ts'
import { plural } from '../../../../lib/text.ts'
import type { ToolBundle, ToolGroup, ToolRow } from './catalog.ts'
import { countOf, groupsWithout, toggleBundle, toggleTool, toolsOf } from './selection.ts'
import { hasConnectedIntegration } from './toolKeys.ts'
import './tools.css'

interface ToolChoice {
  value: readonly string[]
  onChange: (keys: readonly string[]) => void
  /** These are marked; choosing them is the user's own affair. */
  suggested: readonly string[]
  maxTools?: number
  /** What the service says is connected. */
  userIntegrations: unknown
  personaName: string
  /** What stands below a chosen tool: `{ review_document: <DocumentPicker … /> }`. */
  below?: Readonly<Record<string, ReactNode>>
}

interface RoutineToolPickerProps extends ToolChoice {
  hideGroups?: readonly string[]
}

/** Which tools a routine may use: groups that open, with single tools and bundles of them. */
export function RoutineToolPicker({ hideGroups = [], ...choice }: RoutineToolPickerProps) {
  const { value, maxTools } = choice
  return (
    <div className="qv-routine-tool-groups">
      {maxTools && <Limit count={value.length} most={maxTools} />}
      {groupsWithout(hideGroups).map((group) => (
        <ToolGroupSection key={group.key} group={group} {...choice} />
      ))}
    </div>
  )
}

const Limit = ({ count, most }: { count: number; most: number }) => (
  <Notice tone={count >= most ? 'warning' : 'info'}>
    <strong>{count}</strong> of <strong>{most}</strong> tools selected (plus reports &amp; findings
    recall, always included).{' '}
    {count >= most && <strong>Maximum reached — remove a tool to add another.</strong>}
  </Notice>
)

function ToolGroupSection({ group, ...choice }: ToolChoice & { group: ToolGroup }) {
  const keys = toolsOf(group)
  const count = countOf(choice.value, keys)
  return (
    <Section
      title={group.title}
      hint={[count > 0 && `${count} on`, plural(keys.length, 'tool')].filter(Boolean).join(' · ')}
      named={false}
      mountOnOpen
    >
      {group.key === 'playbooks' && (
        <Hint>
          28 industries covered: 8 contract/spec playbooks + 20 practice-knowledge playbooks (640+
          items total). Pick specific playbooks by industry, or use the cross-industry search at the
          top to let the AI pick the right playbook at runtime.
        </Hint>
      )}
      <div className="qv-routine-tool-rows">
        {group.rows.map((row) =>
          'tools' in row ? (
            <ToolBundleRow key={row.label} bundle={row} {...choice} />
          ) : (
            <ToolCheckboxRow key={row.label} tool={row} {...choice} />
          ),
        )}
      </div>
    </Section>
  )
}

function ToolCheckboxRow({ tool, ...choice }: ToolChoice & { tool: ToolRow }) {
  const { value, suggested, userIntegrations, personaName, below } = choice
  const { keys, label, hint, integration } = tool
  if (integration && !hasConnectedIntegration(userIntegrations, integration)) return null
  const isOn = keys.every((key) => value.includes(key))
  const more = isOn && keys.map((key) => below?.[key]).find(Boolean)
  return (
    <>
      <CheckboxField
        label={<Marked label={label} isSuggested={countOf(suggested, keys) > 0} />}
        help={hint?.replace('{persona}', personaName)}
        field="checked"
        value={isOn}
        onChange={(next) => choice.onChange(toggleTool(value, tool, next, choice.maxTools))}
      />
      {more && <div className="qv-routine-tool-more">{more}</div>}
    </>
  )
}

function ToolBundleRow({ bundle, ...choice }: ToolChoice & { bundle: ToolBundle }) {
  const { value, suggested, maxTools } = choice
  const keys = bundle.tools.flatMap((tool) => tool.keys)
  const count = countOf(value, keys)
  return (
    <div className="qv-routine-tool-bundle">
      <input
        type="checkbox"
        ref={(box) => {
          if (box) box.indeterminate = count > 0 && count < keys.length
        }}
        aria-label={`All of ${bundle.label}`}
        data-panel-field="allOn"
        checked={count === keys.length}
        onChange={() => choice.onChange(toggleBundle(value, bundle.tools, maxTools))}
      />
      <Section
        className="qv-section-quiet"
        title={<Marked label={bundle.label} isSuggested={countOf(suggested, keys) > 0} />}
        hint={`${count} / ${keys.length}`}
        named={false}
        mountOnOpen
      >
        {bundle.hint && <Hint>{bundle.hint}</Hint>}
        {bundle.tools.map((tool) => (
          <ToolCheckboxRow key={tool.label} tool={tool} {...choice} />
        ))}
      </Section>
    </div>
  )
}

const Marked = ({ label, isSuggested }: { label: string; isSuggested: boolean }) => (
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
