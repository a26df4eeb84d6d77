// Pictures for websites and newsletters. From the kit come `ImageProgress`, `AssistantHelp` and
// `PublishingSection`, from files the `FilesImagePicker`.
export { FeaturedImageChooser, type FeaturedImageValue } from './images/FeaturedImageChooser.tsx'
export {
  readImageGuidance,
  useNewsletterImageAllowance,
  useSiteImageAllowance,
  type ImageAllowance,
  type ImageGuidance,
} from './images/guidance.ts'
export { ImageFormatSelect } from './images/ImageFormatSelect.tsx'
export { ImageOptionsEditor } from './images/ImageOptionsEditor.tsx'
export { ImageStyleHelper } from './images/ImageStyleHelper.tsx'
export { ImageStyleSection } from './images/ImageStyleSection.tsx'
export {
  defaultImageOptions,
  readImageOptions,
  type ImageFormat,
  type ImageOptions,
} from './images/options.ts'
export { prepareUploadImage } from './images/prepareUploadImage.ts'
export { EVENT_WORDS } from './images/words.ts'
