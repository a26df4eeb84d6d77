import { memo } from 'react'
import { HelpTrigger, IconButton, SelectField } from '../../kit/ui/index.ts'
import type { ImageGuidance } from './guidance.ts'
import { toBrandKitFields, type BrandChoice, type ImageOptions } from './options.ts'
import type { ImageWords } from './words.ts'

interface BrandFieldProps {
  value: BrandChoice
  guidance: ImageGuidance | null
  texts: ImageWords
  disabled: boolean
  refreshing: boolean
  onRefresh: () => unknown
  change: (part: Partial<ImageOptions>) => void
}

/** Field for selecting the brand kit that generated images should match. */
export const BrandField = memo(function BrandField(props: BrandFieldProps) {
  const { value, guidance, texts, disabled, refreshing, onRefresh, change } = props
  return (
    <>
      <SelectField<BrandChoice>
        label={texts.brand}
        beside={
          <>
            <HelpTrigger variant="assistant-help" title={texts.brand}>
              {texts.brandHelp}
            </HelpTrigger>
            <IconButton
              icon="refresh"
              label="Refresh Brand Kits"
              disabled={disabled}
              busy={refreshing}
              onClick={onRefresh}
            />
          </>
        }
        value={value}
        options={getBrandKitOptions(value, guidance, texts)}
        disabled={disabled}
        onChange={(choice) => change(toBrandKitFields(choice))}
      />
      {guidance?.brands.length === 0 && texts.noBrands && (
        <p className="qv-image-note">{texts.noBrands}</p>
      )}
    </>
  )
})

function getBrandKitOptions(value: BrandChoice, guidance: ImageGuidance | null, texts: ImageWords) {
  const { brands = [], auto_brand_id: matchingId = null } = guidance ?? {}
  const getBrandName = (id: number) => brands.find((brand) => brand.id === id)?.name
  return [
    {
      value: 'auto' as const,
      label: matchingId
        ? texts.matchingBrand(getBrandName(matchingId) ?? 'company brand')
        : texts.noMatchingBrand,
    },
    // Include the saved kit even if it no longer exists. Otherwise it would look as if another one
    // was selected.
    ...(typeof value === 'number' && getBrandName(value) === undefined
      ? [{ value, label: texts.missingBrand, disabled: true }]
      : []),
    ...brands.map(({ id, name }) => ({ value: id, label: texts.formatBrandOption(name) })),
    { value: 'none' as const, label: 'Without a Brand Kit' },
  ]
}
