/*
 * Shows the settings of the page on view together with those of the whole design, such as the
 * brief and the PDF bleed. Values are read from the open design's state through selectors and the
 * fields keep no copy of their own. An edit goes back through `changePage` if it belongs to the
 * current page, or through `changeDocument` if it belongs to the whole design. Typed and picked
 * values pass a named `undoStep` with each change, while choosing a preset and swapping the
 * orientation pass none.
 */
import {
  Button,
  CheckboxField,
  ColorField,
  HintText,
  NumberField,
  Section,
  SelectField,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import { LIMITS, RANGES } from '../../document/limits.ts'
import type { DesignPage } from '../../document/records.ts'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { GuideSettings } from '../canvas/GuideSettings.tsx'
import { changeDocument } from '../session/changeDocument.ts'
import { changePage, getCurrentPage } from '../session/objects.ts'
import { ResizedCopyButton } from './ResizedCopyButton.tsx'
import { CANVAS_SIZE_PRESETS } from './sizes.ts'
import type { ChangeOptions } from '../session/designState.ts'

/**
 * Width and height share these bounds, so swapping the two can't take a valid size out of range.
 */
const [MIN, MAX] = RANGES.pageSize
/**
 * Shown when the page's size matches no preset. It must differ from every preset name, because
 * choosing it has to find no size and so leave the page as it is.
 */
const CUSTOM = 'Custom size'

/** Settings for the current page and for the whole design. */
export function CanvasSettingsPane() {
  const { design } = useStudio()
  const thirds = useOpenDesignState((state) => state.thirds)
  return (
    <>
      <Section title="Guides & rulers">
        <GuideSettings />
        <CheckboxField
          label="Show thirds grid"
          value={thirds}
          onChange={(isOn) => design.setOptions({ thirds: isOn })}
        />
        <HintText>
          Use the controls beside the canvas to zoom, add pages or see every page at once.
        </HintText>
      </Section>
      <DesignBriefField />
      <PageSettings />
    </>
  )
}

function DesignBriefField() {
  const { design } = useStudio()
  // A missing document or brief becomes an empty string, so the text area has a string to show in
  // either case.
  const { brief, readOnly } = useOpenDesignState((state) => ({
    brief: state.document?.brief ?? '',
    readOnly: state.readOnly,
  }))
  return (
    <Section title="Design brief">
      <TextAreaField
        label="What are we making?"
        assistantFieldName="design_brief"
        rows={2}
        maxLength={4000}
        placeholder="Describe the purpose of this design…"
        value={brief}
        disabled={readOnly}
        onChange={(text) => changeDocument(design, { brief: text }, { undoStep: 'brief' })}
      />
    </Section>
  )
}

function PageSettings() {
  const { design } = useStudio()
  // The bleed is read from the document, since it applies to all pages, while size and background
  // come from the page. The first page gets no name field: its fields are stored in the document
  // itself, so its title is the title of the design.
  const { title, width, height, background, bleed, isFirst, readOnly } = useOpenDesignState(
    (state) => {
      const page = getCurrentPage(state)
      return {
        title: page?.title ?? '',
        width: page?.width ?? 0,
        height: page?.height ?? 0,
        background: page?.background ?? '',
        bleed: state.document?.bleed_mm ?? 0,
        isFirst: state.page === 0,
        readOnly: state.readOnly,
      }
    },
  )
  // Merges the given fields into the current page and keeps its other fields.
  const changeCurrentPage = (part: Partial<DesignPage>, options?: ChangeOptions) =>
    changePage(design, (page) => ({ ...page, ...part }), options)
  // The preset is derived from the size, not stored, and both dimensions must match. A page of 816
  // × 1056 shows the Letter preset; after swapping the orientation it is 1056 × 816 and shows the
  // trifold sheet instead.
  const preset = CANVAS_SIZE_PRESETS.find((size) => size.width === width && size.height === height)
  const applySizePreset = (name: string) => {
    const size = CANVAS_SIZE_PRESETS.find((each) => each.name === name)
    // Sets both dimensions in a single change, so the page never has the new width with the old
    // height.
    if (size) changeCurrentPage({ width: size.width, height: size.height })
  }
  // `valueIfEmpty` isn't shared here, because each field falls back to its own current dimension
  // when it is emptied.
  const sizeFieldProps = {
    min: MIN,
    max: MAX,
    checksRangeOnBlur: true,
    disabled: readOnly,
  } as const
  return (
    <Section title="Canvas size & color" initiallyOpen>
      {!isFirst && (
        <TextField
          label="Page name"
          maxLength={LIMITS.title}
          value={title}
          disabled={readOnly}
          onChange={(name) => changeCurrentPage({ title: name }, { undoStep: 'page name' })}
        />
      )}
      <SelectField
        label="Size preset"
        value={preset?.name ?? CUSTOM}
        disabled={readOnly}
        onChange={applySizePreset}
        options={[CUSTOM, ...CANVAS_SIZE_PRESETS.map(({ name }) => name)]}
      />
      <div className="qv-control-pair">
        <NumberField
          {...sizeFieldProps}
          label="width (px)"
          valueIfEmpty={width}
          assistantFieldName="canvas_width"
          value={width}
          onChange={(pixels) => changeCurrentPage({ width: pixels }, { undoStep: 'page width' })}
        />
        <NumberField
          {...sizeFieldProps}
          label="height (px)"
          valueIfEmpty={height}
          assistantFieldName="canvas_height"
          value={height}
          onChange={(pixels) => changeCurrentPage({ height: pixels }, { undoStep: 'page height' })}
        />
      </div>
      <Button
        size="small"
        disabled={readOnly}
        onClick={() => changeCurrentPage({ width: height, height: width })}
      >
        Swap orientation
      </Button>
      <HintText>
        Changes the canvas size; artwork stays in place. Save when you are finished.
      </HintText>
      <ResizedCopyButton />
      <div className="qv-control-pair">
        <ColorField
          label="Background"
          assistantFieldName="canvas_background"
          value={background}
          disabled={readOnly}
          onChange={(color) => changeCurrentPage({ background: color }, { undoStep: 'background' })}
        />
        <NumberField
          label="PDF bleed (mm)"
          min={RANGES.bleed[0]}
          max={RANGES.bleed[1]}
          step={0.5}
          valueIfEmpty={0}
          checksRangeOnBlur
          value={bleed}
          disabled={readOnly}
          onChange={(millimetres) =>
            changeDocument(design, { bleed_mm: millimetres }, { undoStep: 'bleed' })
          }
        />
      </div>
      <HintText>
        Paper presets use 96 px/in. PDF adds the selected background bleed and crop marks. RGB
        output is not CMYK/PDF-X certified; confirm artwork, image resolution and fold compensation
        with your printer.
      </HintText>
    </Section>
  )
}
