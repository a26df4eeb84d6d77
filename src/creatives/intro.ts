import type { WelcomeContent } from '../kit/ui/index.ts'
import brands from './heroes/creative-brands-hero.png'
import designs from './heroes/creative-designs-hero.png'
import images from './heroes/creative-images-hero.png'
import mockups from './heroes/creative-mockups-hero.png'
import prints from './heroes/creative-prints-hero.png'
import templates from './heroes/creative-templates-hero.png'

const LABEL = 'Your creative workspace'

export const IMAGES_WELCOME: WelcomeContent = {
  tool: 'media',
  picture: images,
  label: LABEL,
  title: 'Bring your idea into view.',
  description:
    'Describe your idea, add your brand and images for inspiration, then generate a draft or the final image.',
  steps: [
    [
      'Shape your idea',
      'Select “Create new,” then choose the image type, size, brand kit, and inspiration. Pick a model, or let Quorvin choose.',
    ],
    ['Try a draft', 'Zoom in, compare it with earlier versions, and download your favorites.'],
    [
      'Review & keep',
      'Images created by Quorvin appear first. You can switch to your uploads or all images, filter by format, and sort by date or name.',
    ],
  ],
}

export const MOCKUPS_WELCOME: WelcomeContent = {
  tool: 'mockups',
  picture: mockups,
  label: LABEL,
  title: 'See your website or app before you build it.',
  description:
    'Create clickable screens, try them out, and refine them with Quorvin. For physical objects, use 3D Printing.',
  steps: [
    [
      'Choose a starting point',
      'Start in chat, or use a saved design or an HTML mockup from your files.',
    ],
    [
      'Try the experience',
      'Click through it and ask for changes, or open the layout in the designer and make a new preview.',
    ],
    [
      'Review & keep',
      'Choose “Use this version” to keep the result. Earlier versions are saved, too. You can download the HTML, but nothing is published.',
    ],
  ],
}

export const DESIGNS_WELCOME: WelcomeContent = {
  tool: 'designs',
  picture: designs,
  label: LABEL,
  title: 'Make something for your business.',
  description: 'Create a flyer, social post, or business card from a template or your own idea.',
  steps: [
    ['Choose a starting point', 'Browse the templates or tell Quorvin what you need.'],
    ['Make it yours', 'Add your text, photos, and branding.'],
    ['Review & use', 'Save it, then download it or copy it to another tool.'],
  ],
}

export const BRANDS_WELCOME: WelcomeContent = {
  tool: 'brands',
  picture: brands,
  label: LABEL,
  title: 'Your business. A consistent look.',
  description:
    'Keep your logo, colors, and fonts together, with a separate kit for each business or client.',
  steps: [
    ['Name your brand', 'Enter the business or client it’s for.'],
    ['Add your style', 'Add your logo and choose your colors and fonts.'],
    ['Save & reuse', 'Apply the kit to an open design and review the changes.'],
  ],
}

export const TEMPLATES_WELCOME: WelcomeContent = {
  tool: 'templates',
  picture: templates,
  label: LABEL,
  title: 'A useful head start.',
  description:
    'Start with a ready-made layout, one you’ve saved, or a company document. You’ll always work on a separate copy.',
  steps: [
    ['Choose a library', 'Starter layouts, your saved layouts, or your company’s templates.'],
    ['Pick a starting point', 'Choose a format, then a layout.'],
    ['Make it yours', 'Edit the text, add artwork, and save.'],
  ],
}

export const PRINTS_WELCOME: WelcomeContent = {
  tool: 'cad',
  picture: prints,
  label: LABEL,
  title: 'From an idea to a useful object.',
  description:
    'Plan a simple part, import a model, or work out a prototype with Quorvin. Check size and fit before you print.',
  steps: [
    ['Describe your idea', 'Describe what the object needs to do.'],
    ['Check the dimensions', 'Enter your measurements and check the preview.'],
    ['Export your model', 'Save it, then open the STL or OBJ file in your slicer.'],
  ],
}
