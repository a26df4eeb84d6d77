import { lazySection } from '../kit/ui/lazySection.tsx'

/** Lets any tool offer the saved brand kits: `<BrandKitPicker companyId={…} onApply={…} />`. */
export const BrandKitPicker = lazySection(() => import('./brands/picker/BrandKitPicker.tsx'))

/** Feedback on one saved version of a design, or on a project's copy of it. */
export const DesignReview = lazySection(() => import('./designs/review/DesignReview.tsx'))
