import { useState } from 'react'
import { defaultImageOptions, type ImageFormat, type ImageOptions } from './options.ts'

/**
 * Returns the format and options for images. The website's defaults apply until the user changes
 * them.
 */
export function useImageSettings(siteDefaults: ImageOptions | null | undefined) {
  const [chosenFormat, setFormat] = useState<ImageFormat | null>(null)
  const [chosenOptions, setGeneralOptions] = useState<ImageOptions | null>(null)
  const defaults = useFirstNonEmptyValue(siteDefaults)
  return {
    format: chosenFormat ?? defaults?.image_format ?? 'jpeg',
    setFormat,
    generalOptions: chosenOptions ?? defaults ?? defaultImageOptions(),
    setGeneralOptions,
  }
}

/**
 * Returns the first value that isn't null. Later values are ignored, so that they don't change what
 * the user is editing.
 */
function useFirstNonEmptyValue<Value>(value: Value | null | undefined): Value | null {
  const [first, setFirst] = useState<Value | null>(null)
  if (first === null && value) setFirst(value)
  return first
}
