import { memo, useState } from 'react'
import { FilesImagePicker } from '../../files/index.ts'
import { useStableCallback } from '../../kit/data/index.ts'
import {
  AuthImage,
  HelpTrigger,
  IconButton,
  PlainList,
  ActionError,
  SelectField,
  TextField,
} from '../../kit/ui/index.ts'
import { path } from '../../lib/urls.ts'
import {
  addReference,
  setReferenceRule,
  removeReference,
  getReferenceRule,
  type ReferenceRule,
  type References,
} from './options.ts'
import type { ImageWords } from './words.ts'

interface InspirationImagesProps {
  ids: References['image_reference_ids']
  rules: References['image_reference_rules']
  change: (references: References) => void
  maxReferences: number
  words: ImageWords
  disabled: boolean
  onBusyChange: (busy: boolean) => void
}

/**
 * Maximum number of inspiration images that are used for one generated image. If the user can save
 * more, they can set when each of them is used.
 */
const MAX_PER_GENERATED_IMAGE = 3

/** Lets the user select stored images that show how generated images should look. */
export const InspirationImages = memo(function InspirationImages(props: InspirationImagesProps) {
  const { ids, rules, change, maxReferences, words, disabled, onBusyChange } = props
  const references = { image_reference_ids: ids, image_reference_rules: rules }
  const [isDuplicate, setDuplicate] = useState(false)
  const isCollection = maxReferences > MAX_PER_GENERATED_IMAGE
  const changeReference = useStableCallback((fileId: number, rule: ReferenceRule | null) =>
    change(rule ? setReferenceRule(references, fileId, rule) : removeReference(references, fileId)),
  )
  return (
    <section className="qv-image-references">
      <header>
        <h4>
          {words.references} · {ids.length}/{maxReferences}
        </h4>
        <HelpTrigger family="assistant-help" title={words.references}>
          {words.referencesHelp(maxReferences, isCollection).map((text) => (
            <p key={text}>{text}</p>
          ))}
        </HelpTrigger>
      </header>
      {ids.length > 0 && (
        <PlainList data-rules={isCollection}>
          {ids.map((fileId) => (
            <Reference
              key={fileId}
              fileId={fileId}
              rule={isCollection ? getReferenceRule(references, fileId) : null}
              words={words}
              disabled={disabled}
              change={changeReference}
            />
          ))}
        </PlainList>
      )}
      <FilesImagePicker
        label="Add inspiration image"
        disabled={disabled || ids.length >= maxReferences}
        onBusyChange={onBusyChange}
        onSelected={(_image, { id }) => {
          setDuplicate(ids.includes(id))
          if (!ids.includes(id)) change(addReference(references, id))
        }}
      />
      <ActionError>{isDuplicate && 'That image is already selected.'}</ActionError>
    </section>
  )
})

interface ReferenceProps {
  fileId: number
  /** When the image is used. Null if it is always used. */
  rule: ReferenceRule | null
  words: ImageWords
  disabled: boolean
  /** Removes the image if `rule` is null. */
  change: (fileId: number, rule: ReferenceRule | null) => void
}

const Reference = memo(function Reference(props: ReferenceProps) {
  const { fileId, rule, words, disabled, change } = props
  return (
    <li className="qv-shape-container">
      <AuthImage
        fileId={fileId}
        src={path`/api/files/${fileId}/preview`}
        alt={words.reference}
        loading="lazy"
      />
      {rule && (
        <div>
          <SelectField
            label="Use for"
            value={rule.category}
            options={Object.entries(words.categories).map(([value, label]) => ({
              value: value as ReferenceRule['category'],
              label,
            }))}
            disabled={disabled}
            onChange={(category) => change(fileId, { ...rule, category })}
          />
          <TextField
            label={words.topics}
            placeholder={words.topicsExample}
            maxLength={200}
            value={rule.topics}
            disabled={disabled}
            onChange={(topics) => change(fileId, { ...rule, topics })}
          />
        </div>
      )}
      <IconButton
        icon="close"
        label="Remove reference"
        disabled={disabled}
        onClick={() => change(fileId, null)}
      />
    </li>
  )
})
