import {
  Button,
  CheckboxField,
  FieldGroup,
  Section,
  TextAreaField,
  Toolbar,
} from '../../kit/ui/index.ts'
import type { CreativeDesign } from '../document/records.ts'
import { useStudio } from '../panel/useStudio.ts'
import type { Mockup, MockupVersion } from './mockups.ts'
import { getMockupRevisionPrompt } from './prompts.ts'
import type { useMockupChangeInstructions } from './useMockupChangeInstructions.ts'

interface MockupChangesSectionProps {
  design: CreativeDesign
  mockup: Mockup
  changeInstructions: ReturnType<typeof useMockupChangeInstructions>
  screens: MockupVersion['screens']
  /** IDs of the screens that the new version changes. If empty, it changes all of them. */
  selectedScreens: readonly string[]
  onSelectScreens: (screens: readonly string[]) => void
  /** Whether a new version of the mockup is being generated. */
  isGenerating: boolean
  isBlockedByUnsavedChanges: boolean
  /** Whether the preview shows a revision from the list, which can only be restored. */
  isRevisionOpen: boolean
  onOpenInDesigner: () => void
  onGenerate: () => void
}

/** Lets the user describe changes to a mockup, and generates a new version from them. */
export function MockupChangesSection(props: MockupChangesSectionProps) {
  const { design, mockup, changeInstructions, screens, selectedScreens, onSelectScreens } = props
  const { isGenerating, isBlockedByUnsavedChanges, isRevisionOpen } = props
  const { prefillChat, busy: isActionRunning } = useStudio()
  const { id, revision, document } = design
  const isBusy = isGenerating || isActionRunning
  const canChangeMockup = !isBusy && !isBlockedByUnsavedChanges
  // This converts the working version. If there is also a proposed one, the user has to accept or
  // discard it first.
  const canOpenInDesigner = canChangeMockup && mockup.current && !mockup.candidate
  // In a reopened panel, the user can already describe the next changes while a new version is
  // being generated. `isActionRunning` is false then.
  const canDescribeChanges = !isActionRunning && !isRevisionOpen
  return (
    <Section icon="edit" title="Changes & editable layout">
      <Toolbar>
        <Button
          disabled={!canChangeMockup}
          onClick={() => prefillChat(getMockupRevisionPrompt(document.title, id, revision))}
        >
          Ask Quorvin for changes
        </Button>
        <Button tone="quiet" disabled={!canOpenInDesigner} onClick={props.onOpenInDesigner}>
          Open in Designer
        </Button>
      </Toolbar>
      <TextAreaField
        label="What should change?"
        maxLength={12_000}
        placeholder="Recreate my edited layout, keeping the navigation and interactions…"
        value={changeInstructions.text}
        disabled={!canDescribeChanges}
        onChange={changeInstructions.setText}
      />
      {screens.length > 0 && (
        <ScreenSelection
          screens={screens}
          selectedScreens={selectedScreens}
          onSelectScreens={onSelectScreens}
          isDisabled={!canDescribeChanges}
        />
      )}
      <div>
        <Button
          tone="primary"
          busy={isBusy}
          disabled={isBlockedByUnsavedChanges || isRevisionOpen}
          onClick={props.onGenerate}
        >
          {getGenerateLabel(isBusy, mockup)}
        </Button>
      </div>
    </Section>
  )
}

function getGenerateLabel(isBusy: boolean, { candidate }: Mockup): string {
  if (isBusy) return 'Preparing preview…'
  return candidate ? 'Generate revised proposal' : 'Generate proposed update'
}

interface ScreenSelectionProps extends Pick<
  MockupChangesSectionProps,
  'screens' | 'selectedScreens' | 'onSelectScreens'
> {
  isDisabled: boolean
}

function ScreenSelection(props: ScreenSelectionProps) {
  const { screens, selectedScreens, onSelectScreens, isDisabled } = props
  return (
    <FieldGroup label="Update scope" disabled={isDisabled}>
      <CheckboxField
        label="Complete prototype"
        value={selectedScreens.length === 0}
        onChange={() => onSelectScreens([])}
      />
      {screens.map(({ id, name }) => (
        <CheckboxField
          key={id}
          label={name}
          value={selectedScreens.includes(id)}
          onChange={(isOn) =>
            onSelectScreens(
              isOn ? [...selectedScreens, id] : selectedScreens.filter((screen) => screen !== id),
            )
          }
        />
      ))}
    </FieldGroup>
  )
}
