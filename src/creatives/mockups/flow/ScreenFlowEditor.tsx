import {
  Button,
  Chip,
  Chips,
  confirmAction,
  FieldGrid,
  HintText,
  SelectField,
  TextField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { exportDesign } from '../../designs/download/exports.ts'
import { changeDocument } from '../../designs/session/changeDocument.ts'
import { getPages } from '../../document/pages.ts'
import type { CreativeDocument, PrototypeFlow, PrototypeScreen } from '../../document/records.ts'
import { CreativeTaskStep } from '../../kit/CreativeTaskStep.tsx'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import {
  addScreen,
  FLOW_HINT,
  changeScreen,
  MAX_SCREENS,
  removeScreen,
  type LastSelection,
  type SelectedScreen,
} from './flow.ts'
import { ScreenLinksEditor } from './ScreenLinksEditor.tsx'
import type { ChangeOptions } from '../../designs/session/designState.ts'

interface ScreenFlowProps {
  document: CreativeDocument
  flow: PrototypeFlow
  /** The selected screen, and the page on which its links are edited. */
  selectedScreen: SelectedScreen
  isLoading: boolean
  /** Selects a screen by its ID. Without a page, selects the first one of the screen. */
  onSelect: (selection: LastSelection) => void
  onRunPrototype: () => void
}

/** Controls for the screens of a clickable mockup, and for the links between them. */
export function ScreenFlowEditor(props: ScreenFlowProps) {
  const { document, flow, selectedScreen, isLoading, onSelect, onRunPrototype } = props
  const { screen, pageIndex } = selectedScreen
  const { busy, core } = useStudio()
  const { isSaved, readOnly } = useOpenDesignState((state) => ({
    isSaved: state.saved !== null && !state.dirty,
    readOnly: state.readOnly,
  }))
  const changeFlow = (newFlow: PrototypeFlow, options?: ChangeOptions) =>
    changeDocument(core.design, { prototype: newFlow }, options)
  return (
    <>
      <HintText>{FLOW_HINT}</HintText>
      <CreativeTaskStep
        number={1}
        open
        title="Choose your screens"
        hint="Each screen uses one of your design pages."
      >
        <Chips>
          {flow.screens.map(({ id, name }) => (
            <Chip
              key={id}
              label={id === flow.start ? `${name} · Start` : name}
              pressed={id === screen.id}
              onClick={() => onSelect({ screenId: id })}
            />
          ))}
          <Button
            size="small"
            tone="quiet"
            disabled={readOnly || flow.screens.length >= MAX_SCREENS}
            onClick={() => {
              // The new screen starts with the desktop page of the selected one.
              const newFlow = addScreen(flow, screen.desktop)
              changeFlow(newFlow)
              onSelect({ screenId: newFlow.screens.at(-1)!.id })
            }}
          >
            + Screen / state
          </Button>
        </Chips>
        <ScreenSettingsFields
          document={document}
          screen={screen}
          disabled={readOnly}
          onChange={(changes, options) =>
            changeFlow(changeScreen(flow, screen.id, changes), options)
          }
        />
        <Toolbar>
          <Button
            size="small"
            disabled={readOnly || screen.id === flow.start}
            onClick={() => changeFlow({ ...flow, start: screen.id })}
          >
            Make starting screen
          </Button>
          <Button
            size="small"
            tone="quiet"
            disabled={readOnly || flow.screens.length === 1}
            // `PrototypeFlowEditor` then selects the starting screen.
            onClick={() => changeFlow(removeScreen(flow, screen.id))}
          >
            Remove screen and its links
          </Button>
        </Toolbar>
      </CreativeTaskStep>
      <CreativeTaskStep
        number={2}
        title="Connect a button or picture"
        hint="Choose what visitors click, then where it takes them."
      >
        <ScreenLinksEditor
          key={screen.id}
          document={document}
          flow={flow}
          screen={screen}
          pageIndex={pageIndex}
          disabled={readOnly}
          onChange={changeFlow}
          onPageChange={(next) => onSelect({ screenId: screen.id, pageIndex: next })}
        />
      </CreativeTaskStep>
      <CreativeTaskStep
        number={3}
        open
        title="Preview & download"
        hint="Save the design, then try the walkthrough."
      >
        <Toolbar>
          <Button
            tone="primary"
            busy={isLoading}
            disabled={!isSaved || busy}
            onClick={onRunPrototype}
          >
            Run saved prototype
          </Button>
          <Button disabled={!isSaved || busy} onClick={() => void exportDesign(core, 'prototype')}>
            Save interactive HTML to Files
          </Button>
          <Button disabled={!isSaved || busy} onClick={() => void exportDesign(core, 'handoff')}>
            Save development handoff ZIP
          </Button>
        </Toolbar>
        <HintText>
          Mobile ≤600px; tablet ≤1000px. Artwork scales within the chosen layout. Handoff contains
          clickable HTML, SVG artboards, screen links and design rules; production UI and business
          logic still need implementation.
        </HintText>
        {!isSaved && (
          <p role="status">
            Save your design using the button above to enable preview and downloads.
          </p>
        )}
      </CreativeTaskStep>
      <CreativeTaskStep
        title="Remove screen flow"
        hint="Remove the screen connections from this draft"
      >
        <Button
          disabled={readOnly}
          onClick={() => {
            if (confirmAction(REMOVE_QUESTION)) changeDocument(core.design, { prototype: null })
          }}
        >
          Remove screen flow
        </Button>
      </CreativeTaskStep>
    </>
  )
}

const REMOVE_QUESTION = 'Remove all screen links from this draft? Saved revisions remain available.'

interface ScreenFieldsProps {
  document: CreativeDocument
  screen: PrototypeScreen
  disabled: boolean
  onChange: (changes: Partial<PrototypeScreen>, options?: ChangeOptions) => void
}

function ScreenSettingsFields({ document, screen, disabled, onChange }: ScreenFieldsProps) {
  const artboards = getPages(document).map(({ title, width, height }, value) => ({
    value,
    label: `${title} · ${width} × ${height}`,
  }))
  const largerLayoutOption = { value: null, label: 'Use larger layout' }
  return (
    <FieldGrid columns={2}>
      <TextField
        label="Screen name"
        maxLength={120}
        value={screen.name}
        disabled={disabled}
        onChange={(name) => onChange({ name }, { undoStep: 'screen name' })}
      />
      <SelectField
        label="Desktop artboard"
        options={artboards}
        value={screen.desktop}
        disabled={disabled}
        onChange={(desktop) => onChange({ desktop })}
      />
      {(['tablet', 'mobile'] as const).map((layout) => (
        <SelectField<number | null>
          key={layout}
          label={layout === 'tablet' ? 'Tablet artboard' : 'Mobile artboard'}
          options={[largerLayoutOption, ...artboards]}
          value={screen[layout]}
          disabled={disabled}
          onChange={(page) => onChange({ [layout]: page })}
        />
      ))}
    </FieldGrid>
  )
}
