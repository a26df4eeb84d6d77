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
      'Images that Quorvin made come first. Switch to your own or to all of them, choose a format, and sort by date or name.',
    ],
  ],
}

export const MOCKUPS_WELCOME: WelcomeContent = {
  tool: 'mockups',
  picture: mockups,
  label: LABEL,
  title: 'See your website or app before you build it.',
  description:
    'Make screens that can be clicked, try how it feels, and refine them with Quorvin. Things to hold belong to 3D Printing.',
  steps: [
    [
      'Choose a starting point',
      'Begin in the chat, with a saved design, or with an HTML mockup from your files.',
    ],
    [
      'Try the experience',
      'Click through it and ask for changes, or open the layout in the designer and make a new preview.',
    ],
    [
      'Review & keep',
      '“Use this version” keeps a result, and earlier ones stay. You can download the HTML; nothing is published.',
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
    ['Make it yours', 'Put in your words and photos, and the style of your business.'],
    ['Review & use', 'Save it, then download it or copy it to another tool.'],
  ],
}

export const BRANDS_WELCOME: WelcomeContent = {
  tool: 'brands',
  picture: brands,
  label: LABEL,
  title: 'Your business. A consistent look.',
  description:
    'Keep your logo, colours and fonts together, with a kit of its own for each business or client.',
  steps: [
    ['Name your brand', 'Say which business or client it belongs to.'],
    ['Add your style', 'Bring your logo, and choose colours and fonts.'],
    ['Save & reuse', 'Apply the kit to an open design, and look over what it changes.'],
  ],
}

export const TEMPLATES_WELCOME: WelcomeContent = {
  tool: 'templates',
  picture: templates,
  label: LABEL,
  title: 'A useful head start.',
  description:
    'Begin with a ready-made layout, one that you have saved, or a company document. You always get a design of its own.',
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
    ['Describe your idea', 'Say what the object has to do.'],
    ['Check the dimensions', 'Use sizes that you have measured, and look at the preview.'],
    ['Export your model', 'Save it, then take the STL or OBJ file to your slicer.'],
  ],
}
