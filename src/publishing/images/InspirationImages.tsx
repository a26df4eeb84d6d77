import { useState } from 'react'
import { FilesImagePicker } from '../../files/index.ts'
import {
  AssistantHelp,
  AuthImage,
  IconButton,
  keepsPlace,
  Refusal,
  SelectField,
  TextField,
} from '../../kit/ui/index.ts'
import { path } from '../../lib/urls.ts'
import {
  addReference,
  changeRule,
  removeReference,
  ruleOf,
  type ImageOptions,
  type ReferenceRule,
} from './options.ts'
import type { ImageWords } from './words.ts'

interface InspirationImagesProps {
  options: ImageOptions
  change: (part: Partial<ImageOptions>) => void
  most: number
  words: ImageWords
  disabled: boolean
  onBusyChange: ((busy: boolean) => void) | undefined
}

/** A single picture uses so many; whoever keeps more says when each of them counts. */
const USED_AT_ONCE = 3

/** Stored images that show how new ones are to look. */
export function InspirationImages(props: InspirationImagesProps) {
  const { options, change, most, words, disabled, onBusyChange } = props
  const [isKnown, setKnown] = useState(false)
  const ids = options.image_reference_ids
  const isCollection = most > USED_AT_ONCE
  function add(fileId: number) {
    setKnown(ids.includes(fileId))
    if (!ids.includes(fileId)) change(addReference(options, fileId))
  }
  return (
    <section className="qv-image-references">
      <header>
        <h4>
          {words.references} · {ids.length}/{most}
        </h4>
        <AssistantHelp title={words.references}>
          {words.referencesHelp(most, isCollection).map((text) => (
            <p key={text}>{text}</p>
          ))}
        </AssistantHelp>
      </header>
      {ids.length > 0 && (
        <ul className="qv-image-list" {...keepsPlace} data-rules={isCollection}>
          {ids.map((fileId) => (
            <li key={fileId} className="qv-shape-container">
              <AuthImage
                fileId={fileId}
                src={path`/api/files/${fileId}/preview`}
                alt={words.reference}
                loading="lazy"
              />
              {isCollection && (
                <Rule
                  rule={ruleOf(options, fileId)}
                  words={words}
                  disabled={disabled}
                  onChange={(rule) => change(changeRule(options, fileId, rule))}
                />
              )}
              <IconButton
                icon="close"
                label="Remove reference"
                disabled={disabled}
                onClick={() => change(removeReference(options, fileId))}
              />
            </li>
          ))}
        </ul>
      )}
      <FilesImagePicker
        label="Add inspiration image"
        disabled={disabled || ids.length >= most}
        onBusyChange={(busy) => onBusyChange?.(busy)}
        onSelected={(_image, { id }) => add(id)}
      />
      <Refusal>{isKnown && 'That image is already selected.'}</Refusal>
    </section>
  )
}

interface RuleProps {
  rule: ReferenceRule
  words: ImageWords
  disabled: boolean
  onChange: (part: Partial<ReferenceRule>) => void
}

const Rule = ({ rule, words, disabled, onChange }: RuleProps) => (
  <div>
    <SelectField
      label="Use for"
      value={rule.category}
      options={Object.entries(words.categories).map(([value, label]) => ({
        value: value as ReferenceRule['category'],
        label,
      }))}
      disabled={disabled}
      onChange={(category) => onChange({ category })}
    />
    <TextField
      label={words.topics}
      placeholder={words.topicsExample}
      maxLength={200}
      value={rule.topics}
      disabled={disabled}
      onChange={(topics) => onChange({ topics })}
    />
  </div>
)
