import { lazySection } from '../kit/ui/lazySection.tsx'

/**
 * Lets the user choose a saved brand kit. Can be used in any tool of the app:
 * `<BrandKitPicker companyId={…} onApply={…} />`.
 */
export const BrandKitPicker = lazySection(() => import('./brands/picker/BrandKitPicker.tsx'))

/**
 * Shows the feedback on one saved version of a design, or on a copy that was shared with a project.
 */
export const DesignReview = lazySection(() => import('./designs/review/DesignReview.tsx'))
