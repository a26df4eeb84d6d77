/*
 * Combines a select field with a search over the font catalog. Both lead to `selectFont`, which
 * reports the family to the parent, empties the search and starts loading the font. The parent
 * owns the selected family and passes it back as `value`, while the query and the number of
 * visible results are local state. While a font is loading, the fields and results are disabled. A
 * failed load shows an error, but the selection isn't reverted.
 */
import { useState } from 'react'
import { useActionRunner } from '../../kit/data/index.ts'
import {
  Button,
  HintText,
  PlainList,
  ActionError,
  SearchField,
  SelectField,
} from '../../kit/ui/index.ts'
import { createSearchMatcher } from '../../lib/text.ts'
import type { FontCatalogEntry } from '../document/fonts.ts'
import { loadCreativeFont } from '../render/fonts.ts'
import { getCssFontFamily } from '../render/lines.ts'
import './font-picker.css'

interface CreativeFontPickerProps {
  /** Label of the select field, for example "Font" or "Headline font used in designs". */
  label: string
  value: string
  /** The font families to choose from: the result of `useFontCatalog`. */
  catalog: readonly FontCatalogEntry[]
  /**
   * Called before the font has loaded, and not called again if loading fails.
   */
  onChange: (family: string) => void
  disabled?: boolean
  /** The name by which the assistant refers to this field. */
  assistantFieldName?: string
}

/**
 * Number of results that each step adds. With 150 matches, the list shows 60, then 120, then all
 * 150.
 */
const PAGE_SIZE = 60

/**
 * A field for selecting a font family, which is then loaded. The value changes immediately, and a
 * fallback is displayed until the font has loaded.
 */
export function CreativeFontPicker(props: CreativeFontPickerProps) {
  const { label, value, catalog, onChange, disabled = false, assistantFieldName } = props
  const [query, setQuery] = useState('')
  const [limit, setLimit] = useState(PAGE_SIZE)
  const { run, busy, error } = useActionRunner()
  const isDisabled = disabled || busy
  // Resets the limit together with the query. Otherwise, a list that was expanded to 180 results
  // would stay that long for the next search.
  const changeFontSearch = (newQuery: string) => {
    setQuery(newQuery)
    setLimit(PAGE_SIZE)
  }
  const selectFont = (family: string) => {
    onChange(family)
    // An empty query also removes the results, because they are only rendered if the query
    // contains more than spaces.
    changeFontSearch('')
    void run('load', () => loadCreativeFont(family, catalog))
  }
  // Keeps the order of the catalog, unlike the search results. A `value` that the catalog lacks is
  // put in front, so that the select field has an option for it: with `['B', 'C']` and the value
  // `'A'`, the options are `['A', 'B', 'C']`.
  const families = catalog.map(({ family }) => family)
  return (
    <div className="qv-font-picker">
      <SelectField
        label={label}
        assistantFieldName={assistantFieldName}
        value={value}
        disabled={isDisabled}
        style={{ fontFamily: getCssFontFamily({ font: value }) }}
        onChange={selectFont}
        options={families.includes(value) ? families : [value, ...families]}
      />
      <SearchField
        label={`Search ${label.toLowerCase()}s`}
        placeholder={`Search ${catalog.length} fonts…`}
        debounceMs={0}
        value={query}
        disabled={isDisabled}
        onChange={changeFontSearch}
      />
      {query.trim() && (
        <FontSearchResults
          label={label}
          value={value}
          limit={limit}
          matches={findFonts(catalog, query)}
          disabled={isDisabled}
          onChoose={selectFont}
          onShowMore={() => setLimit(limit + PAGE_SIZE)}
          onClear={() => changeFontSearch('')}
        />
      )}
      {busy && <HintText role="status">Loading font…</HintText>}
      <ActionError>{error}</ActionError>
    </div>
  )
}

/**
 * Sorts all matches before the list is cut to the limit, so "Show more fonts" only appends entries
 * and doesn't move those already visible.
 */
function findFonts(catalog: readonly FontCatalogEntry[], query: string): FontCatalogEntry[] {
  const isFound = createSearchMatcher(query)
  return catalog
    .filter(({ family, category }) => isFound(family, category))
    .toSorted((one, other) => one.family.localeCompare(other.family))
}

interface FontResultsProps extends Pick<CreativeFontPickerProps, 'label' | 'value' | 'disabled'> {
  /**
   * All matches, not only the visible ones, because the displayed count and the "Show more fonts"
   * button depend on the total. With a limit of 60, the button appears from 61 matches on.
   */
  matches: readonly FontCatalogEntry[]
  limit: number
  onChoose: (family: string) => void
  onShowMore: () => void
  onClear: () => void
}

function FontSearchResults(props: FontResultsProps) {
  const { label, value, matches, limit, disabled, onChoose, onShowMore, onClear } = props
  return (
    <div role="group" aria-label={`${label} search results`}>
      <HintText role="status">
        {matches.length === 0
          ? 'No matching fonts. Try a different name.'
          : `${matches.length} matching ${matches.length === 1 ? 'font' : 'fonts'} · choose below`}
      </HintText>
      <PlainList>
        {matches.slice(0, limit).map(({ family, category }) => (
          <li key={family}>
            <button
              type="button"
              aria-pressed={family === value}
              disabled={disabled}
              onClick={() => onChoose(family)}
            >
              <span style={{ fontFamily: getCssFontFamily({ font: family }) }}>{family}</span>
              <small>{category}</small>
            </button>
          </li>
        ))}
      </PlainList>
      {matches.length > limit && (
        <Button size="small" disabled={disabled} onClick={onShowMore}>
          Show more fonts
        </Button>
      )}
      <Button tone="quiet" size="small" disabled={disabled} onClick={onClear}>
        Clear font search
      </Button>
    </div>
  )
}
