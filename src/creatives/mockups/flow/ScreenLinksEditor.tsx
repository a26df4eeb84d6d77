import { useState } from 'react'
import {
  Button,
  FieldGrid,
  HintText,
  List,
  Row,
  SelectField,
  TextField,
} from '../../../kit/ui/index.ts'
import { getPages } from '../../document/pages.ts'
import type { CreativeDocument, PrototypeFlow, PrototypeScreen } from '../../document/records.ts'
import { getScreenPageIndexes, removeLink, setObjectLink } from './flow.ts'

interface ScreenLinksEditorProps {
  document: CreativeDocument
  flow: PrototypeFlow
  screen: PrototypeScreen
  /** Index of the design's page whose objects can be linked. It is one of the screen's layouts. */
  pageIndex: number
  disabled: boolean
  onChange: (flow: PrototypeFlow) => void
  onPageChange: (pageIndex: number) => void
}

/**
 * Lists the links of a screen in a clickable mockup, and adds new ones.
 *
 * A screen can show different pages of the design on computers, tablets and phones. These pages are
 * called its layouts, and each of them has its own links.
 */
export function ScreenLinksEditor(props: ScreenLinksEditorProps) {
  const { document, flow, screen, pageIndex, disabled, onChange, onPageChange } = props
  const pages = getPages(document)
  const [objectId, setObjectId] = useState('')
  const [targetScreenId, setTargetScreenId] = useState('')
  const [label, setLabel] = useState('')
  const elements = pages[pageIndex]?.elements ?? []
  // Undefined if nothing is chosen, or if the chosen object was deleted in the meantime.
  const object = elements.find(({ id }) => id === objectId)
  const canSaveLink =
    object && flow.screens.some(({ id }) => id === targetScreenId) && label.trim() !== ''
  const getPageTitle = (index: number) => pages[index]?.title ?? ''
  return (
    <>
      <FieldGrid columns={2}>
        <SelectField
          label="Link layout"
          options={getScreenPageIndexes(screen).map((value) => ({
            value,
            label: getPageTitle(value),
          }))}
          value={pageIndex}
          disabled={disabled}
          onChange={(next) => {
            onPageChange(next)
            // The other page has different objects. The target and the label can still be used.
            setObjectId('')
          }}
        />
        <SelectField
          label="Link object"
          options={[
            { value: '', label: 'Choose object…' },
            ...elements.map(({ id, name }) => ({ value: id, label: name })),
          ]}
          value={object?.id ?? ''}
          disabled={disabled}
          onChange={(id) => {
            setObjectId(id)
            setLabel(elements.find((each) => each.id === id)?.name ?? label)
          }}
        />
        <SelectField
          label="Link target"
          options={[
            { value: '', label: 'Choose screen…' },
            ...flow.screens.map(({ id, name }) => ({ value: id, label: name })),
          ]}
          value={targetScreenId}
          disabled={disabled}
          onChange={setTargetScreenId}
        />
        <TextField
          label="Link label"
          maxLength={160}
          value={label}
          disabled={disabled}
          onChange={setLabel}
        />
      </FieldGrid>
      {elements.length === 0 && (
        <HintText>
          Add text, a shape or an image on the Design tab before making a clickable link.
        </HintText>
      )}
      <div>
        <Button
          disabled={disabled || !canSaveLink}
          onClick={() => {
            const link = {
              screen: screen.id,
              page: pageIndex,
              object_id: objectId,
              target: targetScreenId,
              label: label.trim(),
            }
            onChange(setObjectLink(flow, link))
            // Keep the target and the label, so that another object can get the same link.
            setObjectId('')
          }}
        >
          Save link in draft
        </Button>
      </div>
      <List>
        {flow.links
          .filter((link) => link.screen === screen.id)
          .map((link) => (
            <Row
              key={`${link.page} ${link.object_id}`}
              title={`${link.label} → ${flow.screens.find(({ id }) => id === link.target)?.name ?? ''}`}
              note={getPageTitle(link.page)}
              actions={
                <Button
                  size="small"
                  tone="quiet"
                  disabled={disabled}
                  onClick={() => onChange(removeLink(flow, link))}
                >
                  Remove link
                </Button>
              }
            />
          ))}
      </List>
    </>
  )
}
