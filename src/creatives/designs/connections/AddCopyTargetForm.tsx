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
  getDestinationLabel,
  HANDOFF_DESTINATIONS,
  HANDOFF_DOCUMENT_TYPES,
  type Destination,
  type AvailableTargets,
  type CopyTarget,
} from './designCopies.ts'

interface AddCopyTargetFormProps {
  /** Undefined until they have loaded. */
  availableTargets: AvailableTargets | undefined
  page: number
  disabled: boolean
  /** Whether the list already has the maximum number of targets. */
  isFull: boolean
  onAdd: (target: CopyTarget) => void
}

/** The form that adds a target to the list, such as a certain newsletter. */
export function AddCopyTargetForm(props: AddCopyTargetFormProps) {
  const { availableTargets, page, disabled, isFull, onAdd } = props
  const [destination, setDestination] = useState<Destination>('document')
  const [targetId, setTargetId] = useState('')
  const [documentOptions, setDocumentOptions] = useState(DEFAULT_DOCUMENT_OPTIONS)
  const [subject, setSubject] = useState('')
  const targets = availableTargets?.[destination] ?? []
  return (
    <FieldGrid columns={2}>
      <SelectField
        label="Destination"
        options={HANDOFF_DESTINATIONS}
        value={destination}
        disabled={disabled}
        onChange={(newDestination) => {
          setDestination(newDestination)
          setTargetId('')
        }}
      />
      <SelectField
        label={getDestinationLabel(destination)}
        options={[
          { value: '', label: 'Choose…' },
          ...targets.map(({ id, name }) => ({ value: id, label: name })),
        ]}
        value={targetId}
        disabled={disabled}
        onChange={setTargetId}
      />
      {destination === 'document' && (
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
      {destination === 'newsletter' && (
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
              destination,
              target_id: targetId,
              page,
              ...(destination === 'document' && documentOptions),
              ...(destination === 'newsletter' && { subject }),
            })
            setTargetId('')
          }}
        >
          Add destination · page {page + 1}
        </Button>
        {availableTargets && targets.length === 0 && (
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
