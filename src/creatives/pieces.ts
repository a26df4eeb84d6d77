import { lazyPart } from '../kit/ui/lazyPart.tsx'

/** Lets any tool offer the saved brand kits: `<BrandKitPicker companyId={…} onApply={…} />`. */
export const BrandKitPicker = lazyPart(() => import('./brands/picker/BrandKitPicker.tsx'))

/** Feedback on one saved version of a design, or on a project's copy of it. */
export const DesignReview = lazyPart(() => import('./designs/review/DesignReview.tsx'))
