// Features shared by newsletters, websites and the blog. For selecting stored images, use
// `FilesImagePicker` from `files`.
export { EditorialProgress } from './EditorialProgress.tsx'

export type { TeamAccess } from './access/access.ts'
export { TeamAccessSection } from './access/TeamAccessSection.tsx'

export { FeaturedImageChooser, type FeaturedImageValue } from './images/FeaturedImageChooser.tsx'
export {
  readImageGuidance,
  useNewsletterImageAllowance,
  useSiteImageAllowance,
} from './images/guidance.ts'
export { ImageFormatSelect } from './images/ImageFormatSelect.tsx'
export { ImageOptionsEditor } from './images/ImageOptionsEditor.tsx'
export {
  defaultImageOptions,
  readImageOptions,
  type ImageFormat,
  type ImageOptions,
} from './images/options.ts'
export { downloadGeneratedImage } from './images/generateSiteImage.ts'
export { IMAGE_TYPES, isUploadableImage, prepareUploadImage } from './images/prepareUploadImage.ts'
export { EVENT_WORDS } from './images/words.ts'

export { AutomaticScheduleSetup } from './programs/AutomaticScheduleSetup.tsx'
export { ProgramCards } from './programs/ProgramCards.tsx'
export { ProgramDetail } from './programs/ProgramDetail.tsx'
export {
  marketingFetchJson,
  PROGRAM_LIST_FIELDS,
  getProgramsApiPath,
  type PublishingProgram,
} from './programs/programs.ts'
export { ProgramStatusBadge } from './programs/ProgramStatusBadge.tsx'
export { PublicationCard } from './programs/PublicationCard.tsx'
export { TimezoneSelect } from './programs/TimezoneSelect.tsx'
export { useEditorialPlanChanges } from './programs/useEditorialPlanChanges.ts'
export { usePublishingProgram } from './programs/usePublishingProgram.ts'
export { formatProgramDateTime } from './programs/formatting.ts'
export { BLOG_PROGRAMS, NEWSLETTER_PROGRAMS } from './programs/programKinds.ts'
