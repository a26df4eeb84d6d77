/*
 * Edits the look of one kind of text at a time and reports each edit as a change to the design's
 * whole `typography` object. The design belongs to the parent; the state declared here is just the
 * chosen kind of text and the search text. The font can be set in two places, a search field with
 * a list of matches and a plain menu. Both get the same font list and the same callback, so either
 * way ends in one change of `family`.
 */
import { memo, useRef, useState } from 'react'
import {
  bindFields,
  useIncrementallyRenderedList,
  useStableCallback,
  type Loaded,
} from '../../../../kit/data/index.ts'
import {
  Button,
  CheckboxField,
  ErrorNotices,
  Field,
  FieldGrid,
  HintText,
  List,
  LoadMoreAtListEnd,
  NumberField,
  Row,
  SelectField,
  TextField,
} from '../../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../../lib/text.ts'
import type { TextKind, TextStyle } from '../page/readDesign.ts'
import { findFonts, TEXT_KINDS, getTextStyle } from './textStyles.ts'
import type { DesignOptions } from './appearance.ts'
import { ColorPicker } from './ColorField.tsx'
import type { DesignControlsProps } from './useTemplateAppearance.ts'

interface FontControlsProps extends DesignControlsProps {
  designOptions: Loaded<DesignOptions>
}

/**
 * A shared constant, because a new `[]` on each render would be a changed prop for the memoized
 * `FontSelect` for as long as no fonts are loaded.
 */
const NO_FONTS: readonly string[] = []
const LINE_HEIGHTS = [1, 1.2, 1.5, 1.8, 2].map((value) => ({ value, label: String(value) }))

/** Font settings for each kind of text in a document, such as headings, paragraphs and tables. */
export function FontControls({ design, onChange, designOptions }: FontControlsProps) {
  const [kind, setKind] = useState<TextKind>('headings')
  const style = getTextStyle(design, kind)
  // `typography` is replaced as a whole, so the other kinds of text have to be copied along. The
  // new values come last and win: if headings have size 20 and are bold, `{ size: 24 }` gives size
  // 24, still bold.
  const changeTextStyle = (changes: TextStyle) =>
    onChange({ typography: { ...design.typography, [kind]: { ...style, ...changes } } })
  const field = bindFields(style, changeTextStyle)
  // Without loaded data, the list is empty, which disables both the search field and the font
  // menu.
  const fonts = designOptions.data?.fonts ?? NO_FONTS
  // `FontSelect` is memoized, and would re-render if this function changed.
  const chooseFont = useStableCallback((family: string) => changeTextStyle({ family }))
  // The size field has `kind` as its key, so choosing another kind of text mounts a new field
  // instead of handing over what the old one still holds.
  return (
    <>
      <SelectField label="Text to change" options={TEXT_KINDS} value={kind} onChange={setKind} />
      <ErrorNotices loadState={designOptions} />
      {designOptions.loading && <HintText>Loading fonts…</HintText>}
      <FontSearch fonts={fonts} family={style.family} onChoose={chooseFont} />
      <FontSelect fonts={fonts} family={style.family} onChoose={chooseFont} />
      <FieldGrid columns={2}>
        <NumberField
          key={kind}
          label="Size (pt)"
          reportsOnBlur
          min={8}
          max={40}
          valueIfEmpty={8}
          {...field('size')}
        />
        <SelectField label="Line spacing" options={LINE_HEIGHTS} {...field('line_height')} />
        <Field label="Color">{({ id }) => <ColorPicker id={id} {...field('color')} />}</Field>
        <div className="qv-doc-buttons">
          <CheckboxField label="Bold" {...field('bold')} />
          <CheckboxField label="Italic" {...field('italic')} />
        </div>
      </FieldGrid>
    </>
  )
}

interface FontChoiceProps {
  fonts: readonly string[]
  family: string
  onChoose: (family: string) => void
}

function FontSearch({ fonts, family, onChoose }: FontChoiceProps) {
  const [search, setSearch] = useState('')
  const matches = useRef<HTMLDivElement>(null)
  // Spaces alone don't count as a search, so they don't open the list of matches.
  const isSearching = search.trim() !== '' && fonts.length > 0
  const matchingFonts = isSearching ? findFonts(fonts, search) : []
  // Just the rows are rendered in steps. The count in the hint and the Enter key use the full
  // `matchingFonts`.
  const renderedFonts = useIncrementallyRenderedList(matchingFonts, search)
  // Clearing the search also closes the list, because `isSearching` becomes false.
  const chooseFontAndClearSearch = (chosen: string) => {
    onChoose(chosen)
    setSearch('')
  }
  return (
    <>
      <TextField
        type="search"
        label="Google Fonts & company fonts"
        aria-label="Search fonts"
        placeholder="Search fonts…"
        disabled={fonts.length === 0}
        value={search}
        onChange={setSearch}
        onKeyDown={(event) => {
          // Escape clears a search that has text. In an empty field it reaches the last `else` and
          // returns, so that elements further out can still react to it.
          if (event.key === 'Escape' && search) setSearch('')
          else if (event.key === 'Enter' && matchingFonts[0])
            chooseFontAndClearSearch(matchingFonts[0])
          else if (event.key === 'ArrowDown' && isSearching)
            matches.current?.querySelector('button')?.focus()
          else return
          // Runs only for a key that was handled above. It keeps the browser's default action and
          // the handlers of outer elements from acting on the same key press.
          event.preventDefault()
          event.stopPropagation()
        }}
      />
      {isSearching && (
        <div ref={matches} className="qv-doc-people" role="group" aria-label="Matching fonts">
          <HintText role="status">
            {matchingFonts.length === 0
              ? 'No matching fonts. Try another name.'
              : `${formatCountWithNoun(matchingFonts.length, 'matching font')} — choose one below.`}
          </HintText>
          <List>
            {renderedFonts.items.map((name) => (
              <Row
                key={name}
                title={name === family ? `${name} · Selected` : name}
                selected={name === family}
                onOpen={() => chooseFontAndClearSearch(name)}
              />
            ))}
          </List>
          <LoadMoreAtListEnd list={renderedFonts} />
          <Button tone="quiet" size="small" onClick={() => setSearch('')}>
            Clear search
          </Button>
        </div>
      )}
    </>
  )
}

/**
 * The menu with the available fonts. Memoized, because there can be more than a thousand, and
 * changing another setting must not re-render them.
 */
const FontSelect = memo(function FontSelect({ fonts, family, onChoose }: FontChoiceProps) {
  // The current font may be absent from the list, for example before the fonts have loaded. It's
  // then put first, so that the menu has an option for its value: 'Inter' with the fonts 'Arial'
  // and 'Lato' gives 'Inter', 'Arial', 'Lato'.
  return (
    <SelectField
      label="Selected font"
      aria-label="Font family"
      disabled={fonts.length === 0}
      options={fonts.includes(family) ? fonts : [family, ...fonts]}
      value={family}
      onChange={onChoose}
    />
  )
})
