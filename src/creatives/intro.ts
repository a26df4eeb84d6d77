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
    'Describe what you have in mind, add your brand and pictures for inspiration, then try a draft or make the final image.',
  steps: [
    [
      'Shape your idea',
      '“Create new” asks for the kind of image, its size, a brand kit and inspiration. Quorvin picks a model, or you do.',
    ],
    ['Try a draft', 'Zoom in, compare it with earlier ones, and download what you like.'],
    [
      'Review & keep',
      'Images made by Quorvin are shown first. Switch to your own or to all images, choose a format, and sort by date or name.',
    ],
  ],
}

export const MOCKUPS_WELCOME: WelcomeContent = {
  tool: 'mockups',
  picture: mockups,
  label: LABEL,
  title: 'See your website or app before you build it.',
  description:
    'Make clickable screens, try them out, and refine them with Quorvin. For physical objects, use 3D Printing.',
  steps: [
    [
      'Choose a starting point',
      'Start in the chat, with a saved design, or with an HTML mockup from your files.',
    ],
    [
      'Try the experience',
      'Click through it and ask for changes, or open the layout in the designer and make a new preview.',
    ],
    [
      'Review & keep',
      '“Use this version” keeps the result, and earlier versions are saved, too. You can download the HTML; nothing is published.',
    ],
  ],
}

export const DESIGNS_WELCOME: WelcomeContent = {
  tool: 'designs',
  picture: designs,
  label: LABEL,
  title: 'Make something for your business.',
  description: 'A flyer, a social post or a business card, from a layout or from an idea.',
  steps: [
    ['Choose a starting point', 'Browse the templates, or tell Quorvin what you need.'],
    ['Make it yours', 'Add your text, your photos and your business’s style.'],
    ['Review & use', 'Save it, then download it or copy it to another tool.'],
  ],
}

export const BRANDS_WELCOME: WelcomeContent = {
  tool: 'brands',
  picture: brands,
  label: LABEL,
  title: 'Your business. A consistent look.',
  description:
    'Keep your logo, colors and fonts together, with a separate kit for each business or client.',
  steps: [
    ['Name your brand', 'Say which business or client it belongs to.'],
    ['Add your style', 'Add your logo, and choose colors and fonts.'],
    ['Save & reuse', 'Apply the kit to an open design, and look over what it changes.'],
  ],
}

export const TEMPLATES_WELCOME: WelcomeContent = {
  tool: 'templates',
  picture: templates,
  label: LABEL,
  title: 'A useful head start.',
  description:
    'Start with a ready-made layout, one you’ve saved, or a company document. You always get a separate design.',
  steps: [
    ['Choose a library', 'Starters, your saved layouts or your company’s templates.'],
    ['Pick a starting point', 'Choose a format, then a layout.'],
    ['Make it yours', 'Change the words, add artwork, and save.'],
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
    ['Describe your idea', 'Describe what the object has to do.'],
    ['Check the dimensions', 'Enter the sizes you measured, and check the preview.'],
    ['Export your model', 'Save it, then take the STL or OBJ file to your slicer.'],
  ],
}
