import { useState } from 'react'
import { useAction } from '../../kit/data/index.ts'
import { Button, Hint, PlainList, Refusal, SearchField, SelectField } from '../../kit/ui/index.ts'
import { searchFor } from '../../lib/text.ts'
import type { FontCatalogEntry } from '../document/fonts.ts'
import { loadCreativeFont } from '../render/fonts.ts'
import { fontFamily } from '../render/lines.ts'
import './font-picker.css'

interface CreativeFontPickerProps {
  /** For example "Font" or "Headline font used in designs". */
  label: string
  value: string
  /** The result of `useFontCatalog`. */
  catalog: readonly FontCatalogEntry[]
  onChange: (family: string) => void
  disabled?: boolean
  /** The name of the field for the assistant. */
  field?: string
}

const AT_ONCE = 60

/**
 * Selects a font family and loads it. The value changes immediately, and a fallback is displayed
 * until the font has loaded.
 */
export function CreativeFontPicker(props: CreativeFontPickerProps) {
  const { label, value, catalog, onChange, disabled = false, field } = props
  const [query, setQuery] = useState('')
  const [limit, setLimit] = useState(AT_ONCE)
  const { run, busy, error } = useAction()
  const isDisabled = disabled || busy
  const search = (next: string) => {
    setQuery(next)
    setLimit(AT_ONCE)
  }
  const choose = (family: string) => {
    onChange(family)
    search('')
    void run('load', () => loadCreativeFont(family, catalog))
  }
  const families = catalog.map(({ family }) => family)
  return (
    <div className="qv-font-picker">
      <SelectField
        label={label}
        field={field}
        value={value}
        disabled={isDisabled}
        style={{ fontFamily: fontFamily({ font: value }) }}
        onChange={choose}
        options={families.includes(value) ? families : [value, ...families]}
      />
      <SearchField
        label={`Search ${label.toLowerCase()}s`}
        placeholder={`Search ${catalog.length} fonts…`}
        restMs={0}
        value={query}
        disabled={isDisabled}
        onChange={search}
      />
      {query.trim() && (
        <FontResults
          {...{ label, value, limit }}
          found={findFonts(catalog, query)}
          disabled={isDisabled}
          onChoose={choose}
          onMore={() => setLimit(limit + AT_ONCE)}
          onClear={() => search('')}
        />
      )}
      {busy && <Hint role="status">Loading font…</Hint>}
      <Refusal>{error}</Refusal>
    </div>
  )
}

function findFonts(catalog: readonly FontCatalogEntry[], query: string): FontCatalogEntry[] {
  const isFound = searchFor(query)
  return catalog
    .filter(({ family, category }) => isFound(family, category))
    .toSorted((one, other) => one.family.localeCompare(other.family))
}

interface FontResultsProps extends Pick<CreativeFontPickerProps, 'label' | 'value' | 'disabled'> {
  found: readonly FontCatalogEntry[]
  limit: number
  onChoose: (family: string) => void
  onMore: () => void
  onClear: () => void
}

function FontResults(props: FontResultsProps) {
  const { label, value, found, limit, disabled, onChoose, onMore, onClear } = props
  return (
    <div role="group" aria-label={`${label} search results`}>
      <Hint role="status">
        {found.length === 0
          ? 'No matching fonts. Try a different name.'
          : `${found.length} matching ${found.length === 1 ? 'font' : 'fonts'} · choose below`}
      </Hint>
      <PlainList>
        {found.slice(0, limit).map(({ family, category }) => (
          <li key={family}>
            <button
              type="button"
              aria-pressed={family === value}
              disabled={disabled}
              onClick={() => onChoose(family)}
            >
              <span style={{ fontFamily: fontFamily({ font: family }) }}>{family}</span>
              <small>{category}</small>
            </button>
          </li>
        ))}
      </PlainList>
      {found.length > limit && (
        <Button size="small" disabled={disabled} onClick={onMore}>
          Show more fonts
        </Button>
      )}
      <Button tone="quiet" size="small" disabled={disabled} onClick={onClear}>
        Clear font search
      </Button>
    </div>
  )
}
