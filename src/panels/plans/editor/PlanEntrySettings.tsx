import { HelpTrigger, HintText, Section, SelectField } from '../../../kit/ui/index.ts'
import { collectDescendantIds, findPlanNode, flattenPlanTree } from '../nodes.ts'
import { getEntryTypeOptions, getPlanTree, type OpenedPlan } from '../useOpenedPlan.ts'
import type { EntryDraft } from './entryDraft.ts'
import type { LatestEntryData } from './getLatestEntryData.ts'

interface EntrySettingsProps {
  openedPlan: OpenedPlan
  latestData: LatestEntryData
  values: EntryDraft
  onChange: (part: Partial<EntryDraft>) => void
}

/** Lets the user change the type of an entry, and move it to another section or entry. */
export function PlanEntrySettings(props: EntrySettingsProps) {
  const { openedPlan, latestData, values, onChange } = props
  const { item, node } = latestData
  const tree = getPlanTree(openedPlan)
  const types = getEntryTypeOptions(openedPlan)
  const isNote = item !== null && (node?.kind ?? item.node_kind) === 'note'
  const excluded = new Set(node ? [node.id, ...collectDescendantIds(node)] : [])
  const places = flattenPlanTree(tree)
    .filter(({ kind, id }) => kind !== 'note' && !excluded.has(id))
    .map(({ id, title }) => ({ value: id, label: title }))
  const changeParentEntry = (parentId: string) => {
    if (item) return onChange({ parentId })
    const parent = findPlanNode(tree, parentId)
    onChange({ parentId, type: parent?.capabilities.default_child_type || 'generic' })
  }
  const type = types.find(({ value }) => value === values.type)?.label
  const place = findPlanNode(tree, values.parentId)?.title
  return (
    <Section
      title="Entry settings"
      icon="settings"
      mountOnOpen
      hint={[type, place].filter(Boolean).join(' · ')}
    >
      {isNote ? (
        <p>
          <strong>Note</strong>{' '}
          <HintText as="span">
            A saved note cannot change type. To use a different type, add a new entry and copy your
            text.
          </HintText>
        </p>
      ) : (
        <SelectField
          label="Entry type"
          assistantFieldName="itemEntryType"
          value={values.type}
          onChange={(next) => onChange({ type: next })}
          options={item ? types.filter(({ value }) => value !== 'note') : types}
          beside={
            <HelpTrigger title="Entry types">
              Tasks can be checked off. Notes hold text. Logs keep dated entries.
            </HelpTrigger>
          }
        />
      )}
      <SelectField
        label="Keep under"
        assistantFieldName="itemParentNodeId"
        value={values.parentId}
        onChange={changeParentEntry}
        options={[{ value: '', label: 'Top level' }, ...places]}
        beside={
          <HelpTrigger title="Where this goes">
            Choose the section or entry to keep this under.
          </HelpTrigger>
        }
      />
    </Section>
  )
}
