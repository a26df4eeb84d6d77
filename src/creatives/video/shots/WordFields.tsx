/*
 * Provides the caption, narration and style fields that the shot editor and the timeline editor
 * share. The `of` prop names the edit in the studio state: `useWord` reads a value from its
 * current draft, and `change` sends the new value to the matching update function. The fields thus
 * hold no draft values themselves; only the font search text is local.
 */
import { useState } from 'react'
import {
  ColourField,
  FieldGrid,
  SearchField,
  SelectField,
  TextAreaField,
  TextField,
  useTellFound,
} from '../../../kit/ui/index.ts'
import { searchFor } from '../../../lib/text.ts'
import { fontName, voiceName } from '../looks.ts'
import { voicesOf } from '../options.ts'
import { useVideo, useVideoStudio } from '../useVideo.ts'
import type { VideoStudioCore } from '../studio/createVideoStudio.ts'
import { changeShot, changeTimeline } from './changeEdits.ts'
import { CLOSED_SHOT } from './openEdits.ts'

/** The text, caption style and voice of a shot, which both editors use. */
interface Words {
  /**
   * The keys of this interface serve both for reading a draft and for building a change, so they
   * have to match the property names in both kinds of edit.
   */
  caption: string
  voiceover: string
  font_style: string
  text_color: string
  voice_persona: string
}

interface WordFieldProps {
  /** The editor that contains the field. */
  of: 'shotEdit' | 'timelineEdit'
  disabled: boolean
  /** Whether an approved recording provides the narration. */
  isRecorded?: boolean
}

/**
 * Reads one value of the edit that `of` names. While that edit is null, for example just after
 * closing, the value comes from `CLOSED_SHOT`, so the fields can still render. The type parameter
 * ties the result to the requested name.
 */
const useWord = <Name extends keyof Words>(of: WordFieldProps['of'], name: Name): Words[Name] =>
  useVideo((state) => (state[of]?.current ?? CLOSED_SHOT)[name])

/**
 * Fields pass only the property they edit, such as `{ caption }`, so both update functions have to
 * accept a partial change.
 */
const change = (studio: VideoStudioCore, of: WordFieldProps['of'], words: Partial<Words>) =>
  of === 'shotEdit' ? changeShot(studio, words) : changeTimeline(studio, words)

/**
 * In characters, as is the limit for the spoken line below.
 */
const MAX_CAPTION_LENGTH = 180
const MAX_LINE_LENGTH = 240

interface CaptionFieldProps extends WordFieldProps {
  label: string
}

export function CaptionField({ of, disabled, label }: CaptionFieldProps) {
  const studio = useVideoStudio()
  return (
    <TextField
      label={label}
      value={useWord(of, 'caption')}
      maxLength={MAX_CAPTION_LENGTH}
      disabled={disabled}
      onChange={(caption) => change(studio, of, { caption })}
    />
  )
}

/**
 * With an approved recording, the spoken text is locked even if the editor isn't, because the
 * recording provides the narration. `StyleFields` locks the voice for the same reason but leaves
 * color and font editable.
 */
export function SpokenField({ of, disabled, isRecorded = false, label }: CaptionFieldProps) {
  const studio = useVideoStudio()
  return (
    <TextAreaField
      label={label}
      rows={2}
      value={useWord(of, 'voiceover')}
      maxLength={MAX_LINE_LENGTH}
      disabled={disabled || isRecorded}
      onChange={(voiceover) => change(studio, of, { voiceover })}
    />
  )
}

/** The style of the caption and the narration voice. */
export function StyleFields({ of, disabled, isRecorded = false }: WordFieldProps) {
  const studio = useVideoStudio()
  const voices = useVideo(({ options }) => voicesOf(options))
  // Added to the options below, so that a voice missing from the current list still has an entry.
  // The `Set` prevents a duplicate: voices a and b with b selected give a, b; with c selected they
  // give a, b, c.
  const voice = useWord(of, 'voice_persona')
  return (
    <>
      <FieldGrid columns={2}>
        <SelectField
          label="Narration voice"
          value={voice}
          options={[...new Set([...voices, voice])].map((value) => ({
            value,
            label: voiceName(value),
          }))}
          disabled={disabled || isRecorded}
          onChange={(voice_persona) => change(studio, of, { voice_persona })}
        />
        <ColourField
          label="Caption color"
          value={useWord(of, 'text_color')}
          disabled={disabled}
          onChange={(text_color) => change(studio, of, { text_color })}
        />
      </FieldGrid>
      <FontField of={of} disabled={disabled} />
    </>
  )
}

/**
 * Offered first, and available even if the options list no other fonts.
 */
const FONTS = ['regular', 'bold', 'serif', 'mono']

function FontField({ of, disabled }: WordFieldProps) {
  const studio = useVideoStudio()
  const [search, setSearch] = useState('')
  const font = useWord(of, 'font_style')
  // Empty until the options provide caption fonts. The search field is then hidden.
  const more = useVideo(({ options }) => options?.caption_fonts) ?? []
  const isFound = searchFor(search)
  // Keeps the selected font whatever the search is, since the select field needs an option for its
  // value. With "serif" selected and a search that matches only "mono", the list is serif, mono.
  const found = [...new Set([...FONTS, ...more, font])].filter(
    (each) => each === font || isFound(each, fontName(each)),
  )
  // Counts real matches only. In the example above it reports 1, not 2, because the selected font
  // was kept without matching.
  useTellFound(found.filter((each) => isFound(each, fontName(each))).length, search)
  return (
    <div className="qv-font-field">
      {more.length > 0 && (
        <SearchField
          label="Search caption fonts"
          placeholder="Find a Google font…"
          restMs={0}
          field="caption_font_search"
          value={search}
          disabled={disabled}
          onChange={setSearch}
        />
      )}
      <SelectField
        label="Caption font"
        value={font}
        options={found.map((value) => ({ value, label: fontName(value) }))}
        disabled={disabled}
        onChange={(font_style) => change(studio, of, { font_style })}
      />
    </div>
  )
}
