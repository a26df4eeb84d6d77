/*
 * Renders a tool menu as groups of checkboxes without holding the choices itself. The values come
 * down from the parent through `ToolGroupSection`, and a click sends the result of `setGroupTools`
 * or `toggleTool` back up through `onChange`, so a box changes once the parent passes new values.
 * The only state kept here is whether a group is open.
 */
import { ChevronRight } from 'lucide-react'
import { useId, useState, type ReactNode } from 'react'
import { AnimatedCollapse } from '../../kit/motion/index.ts'
import { CheckboxField, HintText, IconButton } from '../../kit/ui/index.ts'
import {
  isToolRequired,
  setGroupTools,
  toggleTool,
  type ToolChoices,
  type ToolGroup,
  type ToolMenu,
} from '../../lib/toolMenu.ts'
import './tool-menu.css'

interface ToolMenuGroupsEditorProps {
  menu: ToolMenu
  values: ToolChoices
  /**
   * Receives the choices for the whole menu, not just the one that changed, so the parent can
   * store them as they are.
   */
  onChange: (values: ToolChoices) => void
  disabled?: boolean
  /** Whether the groups can be collapsed. If so, they are collapsed at first. */
  collapsible?: boolean
  /** Menu whose fixed tools are also listed here, below "Always in your workspace". */
  workspaceFixedMenu?: ToolMenu | null | undefined
}

/** Lets the user choose which tools a menu contains, group by group. */
export function ToolMenuGroupsEditor(props: ToolMenuGroupsEditorProps) {
  const { menu, values, onChange, disabled = false, collapsible = false } = props
  return (
    <div className="qv-tool-groups">
      {menu.groups.map((group) => (
        <ToolGroupSection
          key={group.key}
          group={group}
          values={values}
          disabled={disabled}
          collapsible={collapsible}
          onChange={onChange}
        >
          {group.key === 'workspace' && <FixedTools menu={props.workspaceFixedMenu} />}
        </ToolGroupSection>
      ))}
    </div>
  )
}

/** Lists the tools of a menu that are always displayed, so that the user can't remove them. */
function FixedTools({ menu }: { menu: ToolMenu | null | undefined }) {
  // The menu is null until it has loaded, and may have no fixed tools. Either way, the heading is
  // left out too.
  if (!menu || menu.fixed_tools.length === 0) return null
  return (
    <div className="qv-tool-fixed">
      <b>Always in your workspace</b>
      <p>{menu.fixed_tools.join(' · ')}</p>
      <HintText>{menu.notice}</HintText>
    </div>
  )
}

interface GroupProps {
  group: ToolGroup
  values: ToolChoices
  onChange: (values: ToolChoices) => void
  disabled: boolean
  collapsible: boolean
  /**
   * Shown above the group's tools, and collapsed together with them. It is false, which renders
   * nothing, for groups other than "workspace".
   */
  children: ReactNode
}

/**
 * One group, with a checkbox for all its tools and one for each tool. Both kinds work on the same
 * `values`, so the group's checkbox follows from the tools and needs no state of its own.
 */
function ToolGroupSection({
  group,
  values,
  onChange,
  disabled,
  collapsible,
  children,
}: GroupProps) {
  const { label, description, tools } = group
  // Only the initial state. A later change of `collapsible` doesn't open or close the group.
  const [isOpen, setOpen] = useState(!collapsible)
  // Links the fold button to the region it controls. It has to be unique, because there is a
  // section for each group.
  const regionId = useId()
  // The group's checkbox is on only if all tools are on: with two of three on, it is off. The
  // length is checked as well, because `every` returns true for an empty list. A tool without a
  // value counts as off, both here and in its own checkbox.
  return (
    <section className="qv-tool-group" aria-label={label}>
      <header>
        <div>
          <h3>{label}</h3>
          <HintText>{collapsible ? `Available Tools: ${tools.length}` : description}</HintText>
        </div>
        <CheckboxField
          label={collapsible ? <span className="qv-hidden-text">Show group</span> : 'Show group'}
          title="Show group"
          assistantFieldName="allEnabled"
          value={tools.length > 0 && tools.every(({ key }) => values[key])}
          disabled={disabled || tools.length === 0}
          onChange={(isOn) => onChange(setGroupTools(values, group, isOn))}
        />
        {collapsible && (
          <IconButton
            icon={<ChevronRight />}
            className="qv-tool-fold"
            label={`${isOpen ? 'Collapse' : 'Expand'} ${label}`}
            aria-expanded={isOpen}
            aria-controls={regionId}
            onClick={() => setOpen(!isOpen)}
          />
        )}
      </header>
      <AnimatedCollapse id={regionId} open={isOpen}>
        {children}
        {tools.map(({ key, label: name, description: toolDescription, locked }) => {
          // Derived from the current values, so the box locks or unlocks as soon as another choice
          // changes the requirement, before anything is saved. The `trim` below removes the
          // leading space if the tool has no description of its own.
          const isRequiredByProjectManager = isToolRequired(values, key)
          return (
            <CheckboxField
              key={key}
              label={name}
              help={
                isRequiredByProjectManager
                  ? `${toolDescription} Shown because Project Manager needs client-company context.`.trim()
                  : toolDescription
              }
              assistantFieldName={`tool.${key}`}
              value={values[key] ?? false}
              disabled={disabled || locked || isRequiredByProjectManager}
              onChange={(isOn) => onChange(toggleTool(values, key, isOn))}
            />
          )
        })}
      </AnimatedCollapse>
    </section>
  )
}
