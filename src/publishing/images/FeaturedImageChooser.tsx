import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useAction, useDebounced } from '../../kit/data/index.ts'
import { Button, ImageProgress, Refusal, Section, SelectField } from '../../kit/ui/index.ts'
import { ImageReview } from './ImageReview.tsx'
import { useSiteImageAllowance } from './guidance.ts'
import { ImageFormatSelect } from './ImageFormatSelect.tsx'
import { ImageOptionsEditor } from './ImageOptionsEditor.tsx'
import { makeImage, missingIn, type HowMade } from './makeImage.ts'
import {
  defaultImageOptions,
  NO_REFERENCES,
  referencesOf,
  type ImageFormat,
  type ImageOptions,
  type References,
} from './options.ts'
import type { SiteProvider } from './sites.ts'
import { SuppliedImage } from './SuppliedImage.tsx'
import { useUploadCopy } from './useUploadCopy.ts'
import { ARTICLE_WORDS, EDIT_WORDS } from './words.ts'
import './images.css'

/** What may be saved: nothing before it is `ready`, and without a `file` no image. */
export interface FeaturedImageValue {
  ready: boolean
  file?: File
}

interface FeaturedImageChooserProps {
  siteId: number | string
  provider?: SiteProvider
  purpose: 'page' | 'post' | 'event'
  /** What the image has to fit: the title, and in the next line the text or notes. */
  context: string
  /** What was chosen before, in a form that has come back. */
  image?: File | undefined
  /** Hears every change; at first it is `{ ready: true }`. */
  onChange: (value: FeaturedImageValue) => void
  disabled?: boolean
  /** An image is being made, prepared or fetched. */
  onBusyChange?: (busy: boolean) => void
}

type Mode = 'none' | 'upload' | HowMade

const MODES: readonly { value: Mode; label: string }[] = [
  { value: 'none', label: 'No image' },
  { value: 'upload', label: 'Use an existing image as-is' },
  { value: 'generate', label: 'Generate a new image' },
  { value: 'inspiration', label: 'Use my image for inspiration' },
  { value: 'edit', label: 'Edit my supplied image' },
]

/** What was done in one mode. It is still there for whoever comes back to it. */
interface Work {
  supplied: File | null
  made: File | null
  /** The one that was made and found good. */
  accepted: File | null
  references: References
}

const NOTHING: Work = {
  supplied: null,
  made: null,
  accepted: null,
  references: NO_REFERENCES,
}

/**
 * The image of a page, an article or an event: supplied, or generated and found good. It sends none
 * to the website: that is for whoever saves what the image belongs to.
 */
export function FeaturedImageChooser(props: FeaturedImageChooserProps) {
  const { siteId, provider = 'wordpress', purpose, context, image, disabled = false } = props
  const [mode, setMode] = useState<Mode>(image ? 'upload' : 'none')
  const [works, setWorks] = useState<Partial<Record<Mode, Work>>>(
    image ? { upload: { ...NOTHING, supplied: image } } : {},
  )
  const work = works[mode] ?? NOTHING
  const change = (part: Partial<Work>) =>
    setWorks((known) => ({ ...known, [mode]: { ...(known[mode] ?? NOTHING), ...part } }))
  const [isPicking, setPicking] = useState(false)
  const [progress, setProgress] = useState('')
  const action = useAction()

  const how = mode === 'none' || mode === 'upload' ? null : mode
  const allowance = useSiteImageAllowance(siteId, how !== null, provider)
  const defaults = useFirst(allowance.guidance?.blog_defaults)
  // What was chosen stays, however late the defaults come.
  const [chosenFormat, setFormat] = useState<ImageFormat | null>(null)
  const [chosenOptions, setOptions] = useState<ImageOptions | null>(null)
  const format = chosenFormat ?? defaults?.image_format ?? 'jpeg'
  const options = { ...(chosenOptions ?? defaults ?? defaultImageOptions()), ...work.references }

  const candidate = how ? work.made : work.supplied
  const isAccepted = mode === 'upload' || work.made === work.accepted
  const copy = useUploadCopy(isAccepted ? candidate : null, format)
  const isSlow = useDebounced(copy.isPreparing, 400) && copy.isPreparing
  const isDisabled = disabled || action.busy || isPicking

  useReport({ ready: mode === 'none' || copy.file !== null, file: copy.file }, props.onChange)
  useBusy(action.busy || isPicking || copy.isPreparing, props.onBusyChange)

  const generate = (how: HowMade) =>
    action.run('generate', async () => {
      const order = { siteId, provider, purpose, context, options, how, reference: work.supplied }
      const missing = missingIn(order)
      if (missing) throw new Error(missing)
      setProgress(how === 'edit' ? 'Editing your image…' : 'Generating your image…')
      const made = await makeImage(order, () => setProgress('Loading your image preview…'))
      change({ made })
    })

  return (
    <section className="qv-featured-image" aria-label={`${purpose} featured image`}>
      <SelectField
        label="Featured image"
        value={mode}
        options={MODES}
        disabled={isDisabled}
        onChange={(next) => {
          action.clearError()
          setMode(next)
        }}
      />
      {mode !== 'none' && mode !== 'generate' && (
        <SuppliedImage
          key={mode}
          image={work.supplied}
          isReference={how !== null}
          disabled={isDisabled}
          onChange={(supplied) => change({ supplied })}
          onBusyChange={setPicking}
        />
      )}
      {how && (
        <>
          <Section
            title="Image instructions, Brand Kit & inspiration"
            // An edit can't do without instructions.
            initiallyOpen={how === 'edit'}
            mountOnOpen
          >
            <ImageOptionsEditor
              value={options}
              onChange={(next) => {
                setOptions(next)
                change({ references: referencesOf(next) })
              }}
              guidance={allowance.guidance}
              error={allowance.error}
              refreshing={allowance.loading}
              onRefresh={allowance.refresh}
              disabled={isDisabled}
              onBusyChange={setPicking}
              maxReferences={work.supplied ? 2 : 3}
              referencesEnabled={how !== 'edit'}
              words={how === 'edit' ? EDIT_WORDS : ARTICLE_WORDS}
            />
          </Section>
          <Button
            tone={work.made ? 'secondary' : 'primary'}
            icon="sparkles"
            disabled={disabled || isPicking}
            busy={action.busy}
            onClick={() => void generate(how)}
          >
            {action.busy
              ? 'Preparing image…'
              : work.made
                ? 'Regenerate image'
                : 'Generate image for review'}
          </Button>
          <Refusal>{action.error}</Refusal>
        </>
      )}
      {mode !== 'none' && (
        <ImageFormatSelect
          value={format}
          provider={provider}
          disabled={isDisabled}
          onChange={setFormat}
        />
      )}
      {action.busy && progress ? (
        <ImageProgress label={progress} />
      ) : (
        isSlow && (
          <ImageProgress
            label={`Preparing your image for ${provider === 'wordpress' ? 'WordPress' : 'your site'}…`}
          />
        )
      )}
      {candidate && (
        <ImageReview
          image={copy.file ?? candidate}
          isPrepared={copy.file !== null}
          provider={provider}
          purpose={purpose}
          disabled={disabled || action.busy || copy.isPreparing}
          onAccept={
            how &&
            (() => {
              change({ accepted: work.made })
              if (copy.error) copy.retry()
            })
          }
        />
      )}
      <Refusal>{copy.error}</Refusal>
    </section>
  )
}

/** The first that there is; later ones don't change what the user goes on with. */
function useFirst<Value>(value: Value | null | undefined): Value | null {
  const [first, setFirst] = useState<Value | null>(null)
  if (first === null && value) setFirst(value)
  return first
}

function useReport(
  { ready, file }: { ready: boolean; file: File | null },
  onChange: (value: FeaturedImageValue) => void,
) {
  const told = useRef<FeaturedImageValue>({ ready: true })
  const tell = useEffectEvent(onChange)
  useEffect(() => {
    if (told.current.ready === ready && (told.current.file ?? null) === file) return
    told.current = file ? { ready, file } : { ready }
    tell(told.current)
  }, [ready, file])
}

function useBusy(busy: boolean, onChange: ((busy: boolean) => void) | undefined) {
  const tell = useEffectEvent((now: boolean) => onChange?.(now))
  useEffect(() => {
    if (!busy) return
    tell(true)
    return () => tell(false)
  }, [busy])
}
