/*
 * Shows the selected inspiration images with controls to add and remove them and, if the limit is
 * above three, to set what each one is used for. The parent owns the ids and rules: each edit
 * derives a new pair from the current props with the helpers from `options.ts` and reports it
 * through `change`. The only state kept here is whether the last selected image was a duplicate.
 * The rows are memoized and share callbacks that take the file id, so these props stay the same
 * between renders.
 */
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
  addReferenceImage,
  setReferenceImageRule,
  removeReferenceImage,
  getReferenceImageRule,
  type ReferenceImageRule,
  type ReferenceImages,
} from './options.ts'
import type { ImageWords } from './words.ts'

interface InspirationImagesProps {
  /**
   * Must not contain duplicates, because the ids are also the React keys of the rows.
   */
  ids: ReferenceImages['image_reference_ids']
  rules: ReferenceImages['image_reference_rules']
  /**
   * Receives ids and rules together, so that both are replaced in one update. `ImageOptionsEditor`
   * merges them into its other options.
   */
  change: (references: ReferenceImages) => void
  maxReferences: number
  texts: ImageWords
  disabled: boolean
  onBusyChange: (busy: boolean) => void
}

/**
 * Maximum number of inspiration images that are used for one generated image. If more than that can
 * be saved, the user can choose for each of them which content it is used for.
 */
const MAX_PER_GENERATED_IMAGE = 3

/** Lets the user select stored images that show how generated images should look. */
export const InspirationImages = memo(function InspirationImages(props: InspirationImagesProps) {
  const { ids, rules, change, maxReferences, texts, disabled, onBusyChange } = props
  const references = { image_reference_ids: ids, image_reference_rules: rules }
  const [isDuplicate, setDuplicate] = useState(false)
  // With a limit of 3, each selected image can be used for every generated image, so no rules are
  // shown. With 24, as for newsletters, a choice is needed.
  const hasRules = maxReferences > MAX_PER_GENERATED_IMAGE
  // The function stays the same for the memoized rows but works with the latest `references`. With
  // outdated ones, a change could undo an earlier edit.
  const changeRule = useStableCallback((fileId: number, rule: ReferenceImageRule) =>
    change(setReferenceImageRule(references, fileId, rule)),
  )
  const removeImage = useStableCallback((fileId: number) =>
    change(removeReferenceImage(references, fileId)),
  )
  return (
    <section className="qv-image-references">
      <header>
        <h4>
          {texts.references} · {ids.length}/{maxReferences}
        </h4>
        <HelpTrigger variant="assistant-help" title={texts.references}>
          {texts.referencesHelp(maxReferences, hasRules).map((text) => (
            <p key={text}>{text}</p>
          ))}
        </HelpTrigger>
      </header>
      {ids.length > 0 && (
        <PlainList data-rules={hasRules}>
          {ids.map((fileId) => (
            <InspirationImage
              key={fileId}
              fileId={fileId}
              rule={hasRules ? getReferenceImageRule(references, fileId) : null}
              texts={texts}
              disabled={disabled}
              onChangeRule={changeRule}
              onRemove={removeImage}
            />
          ))}
        </PlainList>
      )}
      <FilesImagePicker
        label="Add inspiration image"
        disabled={disabled || ids.length >= maxReferences}
        onBusyChange={onBusyChange}
        onSelected={(_image, { id }) => {
          // Runs for each selection, so a valid one also clears an earlier message. With ids [4],
          // selecting 4 shows the message and changes nothing; selecting 9 then hides it and adds
          // 9.
          setDuplicate(ids.includes(id))
          if (!ids.includes(id)) change(addReferenceImage(references, id))
        }}
      />
      <ActionError>{isDuplicate && 'That image is already selected.'}</ActionError>
    </section>
  )
})

interface InspirationImageProps {
  fileId: number
  /** For which content the image is used. Null if it is used for all content. */
  rule: ReferenceImageRule | null
  texts: ImageWords
  disabled: boolean
  /**
   * Expects the complete rule, not just the changed part. The fields therefore copy the current
   * rule first, so that a new category keeps the topics and the other way round.
   */
  onChangeRule: (fileId: number, rule: ReferenceImageRule) => void
  onRemove: (fileId: number) => void
}

/**
 * One row of the list. Without a rule, it has just the preview and the remove button. The category
 * options come from `texts`, whose keys are the stored values; they need a cast because
 * `Object.entries` returns keys as plain strings.
 */
const InspirationImage = memo(function InspirationImage(props: InspirationImageProps) {
  const { fileId, rule, texts, disabled, onChangeRule, onRemove } = props
  return (
    <li className="qv-shape-container">
      <AuthImage
        fileId={fileId}
        src={path`/api/files/${fileId}/preview`}
        alt={texts.referenceLabel}
        loading="lazy"
      />
      {rule && (
        <div>
          <SelectField
            label="Use for"
            value={rule.category}
            options={Object.entries(texts.categories).map(([value, label]) => ({
              value: value as ReferenceImageRule['category'],
              label,
            }))}
            disabled={disabled}
            onChange={(category) => onChangeRule(fileId, { ...rule, category })}
          />
          <TextField
            label={texts.topics}
            placeholder={texts.topicsExample}
            maxLength={200}
            value={rule.topics}
            disabled={disabled}
            onChange={(topics) => onChangeRule(fileId, { ...rule, topics })}
          />
        </div>
      )}
      <IconButton
        icon="close"
        label="Remove reference"
        disabled={disabled}
        onClick={() => onRemove(fileId)}
      />
    </li>
  )
})
