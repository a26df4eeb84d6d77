import { useState } from 'react'
import {
  Button,
  CheckboxField,
  FieldGrid,
  HintText,
  Section,
  SelectField,
  TextField,
} from '../../../kit/ui/index.ts'
import {
  getToolLabel,
  HANDOFF_DESTINATIONS,
  HANDOFF_DOCUMENT_TYPES,
  type HandoffTool,
  type AvailableTargets,
  type HandoffTarget,
} from './handoffs.ts'

interface AddHandoffTargetFormProps {
  /** Undefined until they have loaded. */
  availableTargets: AvailableTargets | undefined
  page: number
  disabled: boolean
  /** Whether the list already has the maximum number of targets. */
  isFull: boolean
  onAdd: (target: HandoffTarget) => void
}

/** The form that adds a target to the list, such as a certain newsletter. */
export function AddHandoffTargetForm(props: AddHandoffTargetFormProps) {
  const { availableTargets, page, disabled, isFull, onAdd } = props
  const [tool, setTool] = useState<HandoffTool>('document')
  const [targetId, setTargetId] = useState('')
  const [documentOptions, setDocumentOptions] = useState(DEFAULT_DOCUMENT_OPTIONS)
  const [subject, setSubject] = useState('')
  const toolTargets = availableTargets?.[tool] ?? []
  return (
    <FieldGrid columns={2}>
      <SelectField
        label="Destination"
        options={HANDOFF_DESTINATIONS}
        value={tool}
        disabled={disabled}
        onChange={(newTool) => {
          setTool(newTool)
          setTargetId('')
        }}
      />
      <SelectField
        label={getToolLabel(tool)}
        options={[
          { value: '', label: 'Choose…' },
          ...toolTargets.map(({ id, name }) => ({ value: id, label: name })),
        ]}
        value={targetId}
        disabled={disabled}
        onChange={setTargetId}
      />
      {tool === 'document' && (
        <Section
          title="Document options"
          className="qv-section-quiet qv-field-wide"
          hidesTitleFromAssistant
        >
          <CheckboxField
            label="Include all editable artboards for reuse in Creatives"
            value={documentOptions.include_design}
            disabled={disabled}
            onChange={(include_design) =>
              setDocumentOptions({ ...documentOptions, include_design })
            }
          />
          <FieldGrid columns={3}>
            <SelectField
              label="Document type"
              options={HANDOFF_DOCUMENT_TYPES}
              value={documentOptions.doc_type}
              disabled={disabled}
              onChange={(doc_type) => setDocumentOptions({ ...documentOptions, doc_type })}
            />
            <SelectField
              label="Paper"
              options={[
                { value: 'letter', label: 'US Letter' },
                { value: 'a4', label: 'A4' },
              ]}
              value={documentOptions.paper}
              disabled={disabled}
              onChange={(paper) => setDocumentOptions({ ...documentOptions, paper })}
            />
            <SelectField
              label="Orientation"
              options={[
                { value: 'portrait', label: 'Portrait' },
                { value: 'landscape', label: 'Landscape' },
              ]}
              value={documentOptions.orientation}
              disabled={disabled}
              onChange={(orientation) => setDocumentOptions({ ...documentOptions, orientation })}
            />
          </FieldGrid>
        </Section>
      )}
      {tool === 'newsletter' && (
        <TextField
          className="qv-field-wide"
          label="Email subject"
          placeholder="Use design title"
          maxLength={255}
          value={subject}
          disabled={disabled}
          onChange={setSubject}
        />
      )}
      <div className="qv-field-wide">
        <Button
          icon="add"
          disabled={disabled || !targetId || isFull}
          onClick={() => {
            onAdd({
              destination: tool,
              target_id: targetId,
              page,
              ...(tool === 'document' && documentOptions),
              ...(tool === 'newsletter' && { subject }),
            })
            setTargetId('')
          }}
        >
          Add destination · page {page + 1}
        </Button>
        {availableTargets && toolTargets.length === 0 && (
          <HintText>
            No eligible destinations found. Check your access and configure this tool in its usual
            panel first. Newsletters show only active audiences that are set up, and you need to be
            a member of the Project to use Project review.
          </HintText>
        )}
      </div>
    </FieldGrid>
  )
}

const DEFAULT_DOCUMENT_OPTIONS = {
  doc_type: 'letter',
  paper: 'letter' as 'letter' | 'a4',
  orientation: 'portrait' as 'portrait' | 'landscape',
  include_design: true,
}
