import { memo } from 'react'
import { HelpTrigger, IconButton, SelectField } from '../../kit/ui/index.ts'
import type { ImageGuidance } from './guidance.ts'
import { getBrandOptions, type BrandChoice, type ImageOptions } from './options.ts'
import type { ImageWords } from './words.ts'

interface BrandFieldProps {
  value: BrandChoice
  guidance: ImageGuidance | null
  words: ImageWords
  disabled: boolean
  refreshing: boolean
  onRefresh: () => unknown
  change: (part: Partial<ImageOptions>) => void
}

/** Field for selecting the brand kit that generated images should match. */
export const BrandField = memo(function BrandField(props: BrandFieldProps) {
  const { value, guidance, words, disabled, refreshing, onRefresh, change } = props
  return (
    <>
      <SelectField<BrandChoice>
        label={words.brand}
        beside={
          <>
            <HelpTrigger family="assistant-help" title={words.brand}>
              {words.brandHelp}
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
        options={getOptions(value, guidance, words)}
        disabled={disabled}
        onChange={(choice) => change(getBrandOptions(choice))}
      />
      {guidance?.brands.length === 0 && words.noBrands && (
        <p className="qv-image-note">{words.noBrands}</p>
      )}
    </>
  )
})

function getOptions(value: BrandChoice, guidance: ImageGuidance | null, words: ImageWords) {
  const { brands = [], auto_brand_id: matchingId = null } = guidance ?? {}
  const getBrandName = (id: number) => brands.find((brand) => brand.id === id)?.name
  return [
    {
      value: 'auto' as const,
      label: matchingId
        ? words.matchingBrand(getBrandName(matchingId) ?? 'company brand')
        : words.noMatchingBrand,
    },
    // Include the saved kit even if it no longer exists. Otherwise it would look as if another one
    // was selected.
    ...(typeof value === 'number' && getBrandName(value) === undefined
      ? [{ value, label: words.missingBrand, disabled: true }]
      : []),
    ...brands.map(({ id, name }) => ({ value: id, label: words.brandName(name) })),
    { value: 'none' as const, label: 'Without a Brand Kit' },
  ]
}
