import { FieldGrid, TextAreaField } from '../../../kit/ui/index.ts'
import { useBrandKitActions, useKitDraft } from '../brandKitEditor.ts'
import { BRAND_TEXT_LABELS, type BrandTextGroup } from '../../document/brand.ts'
import { changeBrandText } from './brandKitChanges.ts'

/** Fields for one group of texts in a brand kit, such as "messaging". */
export const TextFields = ({ group }: { group: BrandTextGroup }) => (
  <FieldGrid columns={2}>
    {Object.entries(BRAND_TEXT_LABELS[group]).map(([key, label]) => (
      <BrandTextField key={key} group={group} name={key} label={label} />
    ))}
  </FieldGrid>
)

interface BrandTextProps {
  group: BrandTextGroup
  name: string
  label: string
}

function BrandTextField({ group, name, label }: BrandTextProps) {
  const { editor } = useBrandKitActions()
  const text = useKitDraft(({ library }) => library?.[group]?.[name] ?? '')
  return (
    <TextAreaField
      label={label}
      maxLength={4000}
      value={text}
      onChange={(newText) => editor.change((kit) => changeBrandText(kit, group, name, newText))}
    />
  )
}
