import { titleCaseKey } from '../../lib/text.ts'
import { DESIGN_FORMATS, type DesignFormat, type DesignFormatKey } from '../document/formats.ts'
import { mapPages, newCreativeDocument } from '../document/pages.ts'
import type { CreativeDocument, DesignPage } from '../document/records.ts'
import { fitTextToBox } from '../render/textFit.ts'
import { createPagePen, type Look } from './pen.ts'
import { drawBanner } from './layouts/banner.ts'
import { drawBrochure } from './layouts/brochure.ts'
import { drawCard } from './layouts/card.ts'
import { drawInvitation } from './layouts/invitation.ts'
import { drawLetter } from './layouts/letter.ts'
import { drawLogo } from './layouts/logo.ts'
import { drawMenu } from './layouts/menu.ts'
import { drawNewsletter } from './layouts/newsletter.ts'
import { drawPoster } from './layouts/poster.ts'
import {
  CHAPTERS,
  drawPresentationSlide,
  drawSlide,
  SLIDES,
  type SlideKind,
} from './layouts/presentation.ts'
import { isBaseStyle, type DrawLayout, type LayoutStyle } from './layouts/sheet.ts'
import { drawSocial } from './layouts/social.ts'
import { drawTray } from './layouts/tray.ts'
import { drawWeb } from './layouts/web.ts'
import { getTemplateLook, PALETTES } from './looks.ts'

/**
 * A layout from which the user can start a new design. Its preview is only drawn when it becomes
 * visible.
 */
export interface StarterLayout extends DesignFormat {
  category: DesignFormatKey
  style: LayoutStyle
  /** The name that the gallery of layouts shows for the style. */
  label: string
  /**
   * Only for presentations: which single slide the layout contains, or "deck" for the whole set.
   */
  slide?: SlideKind | 'deck'
}

const VARIANTS = ['guide', 'showcase', 'atelier'] as const

const VARIANT_NAMES: Record<DesignFormatKey, readonly [string, string, string]> = {
  social: ['Neighborhood guide', 'Service showcase', 'Paper collage · artistic'],
  story: ['Weekend itinerary', 'Tips & checklist', 'Studio scrapbook · artistic'],
  card: ['Trade directory', 'Color-block consultant', 'Printmaker · artistic'],
  letter: ['Correspondence & sidebar', 'Project handover', 'Atelier stationery · artistic'],
  a4: ['Correspondence & sidebar', 'Project handover', 'Atelier stationery · artistic'],
  brochure: ['Local services guide', 'Project lookbook', 'Community journal · artistic'],
  newsletter: ['Community newspaper', 'Monthly field notes', 'Culture journal · artistic'],
  logo: ['Architectural monogram', 'Modular wordmark', 'Petal studio · artistic'],
  tray: ['Today at our table', 'Service menu', 'Little gathering · artistic'],
  web: ['Service directory', 'Portfolio & process', 'Creative studio · artistic'],
  portrait: ['Local service guide', 'Project spotlight', 'Culture poster · artistic'],
  landscape: ['Service briefing', 'Project diptych', 'Exhibition graphic · artistic'],
  hero: ['Service directory hero', 'Portfolio introduction', 'Gallery opening · artistic'],
  banner: ['Service ribbon', 'Announcement & details', 'Playful type · artistic'],
  flyer: ['Neighborhood service guide', 'Workshop agenda', 'Community collage · artistic'],
  poster: ['Open-house program', 'Creative workshop', 'Art night · artistic'],
  menu: ['All-day café', 'Tasting-room menu', 'Botanical supper · artistic'],
  invitation: ['Open-house program', 'Evening reception', 'Garden gathering · artistic'],
  presentation: [
    'Proposal · five-slide set',
    'Case study · five-slide set',
    'Creative pitch · artistic five-slide set',
  ],
}

export const STARTER_LAYOUTS: readonly StarterLayout[] = DESIGN_FORMATS.flatMap((format) => {
  const { key, name } = format
  const createLayoutEntry = (
    keySuffix: string,
    style: LayoutStyle,
    label: string,
    nameSuffix = label,
  ) => ({
    ...format,
    category: key,
    key: keySuffix ? `${key}--${keySuffix}` : key,
    name: nameSuffix ? `${name} · ${nameSuffix}` : name,
    style,
    label,
  })
  const baseLayouts: StarterLayout[] =
    key === 'presentation'
      ? [...SLIDES, 'deck' as const].map((slide) => ({
          ...createLayoutEntry(
            slide,
            'studio',
            slide === 'deck' ? 'Complete five-slide set' : titleCaseKey(slide),
            slide,
          ),
          slide,
        }))
      : [
          createLayoutEntry('', 'studio', 'Studio', ''),
          createLayoutEntry('editorial', 'editorial', 'Editorial'),
          createLayoutEntry('bold', 'bold', 'Statement', 'Bold'),
        ]
  const variants = VARIANTS.map((variant, index) =>
    createLayoutEntry(variant, variant, VARIANT_NAMES[key][index]!),
  )
  return [...baseLayouts, ...variants]
})

const DRAW_FUNCTIONS: Record<Exclude<DesignFormatKey, 'presentation'>, DrawLayout> = {
  social: drawSocial,
  story: drawSocial,
  portrait: drawSocial,
  card: drawCard,
  letter: drawLetter,
  a4: drawLetter,
  brochure: drawBrochure,
  newsletter: drawNewsletter,
  logo: drawLogo,
  tray: drawTray,
  web: drawWeb,
  landscape: drawWeb,
  hero: drawWeb,
  banner: drawBanner,
  flyer: drawPoster,
  poster: drawPoster,
  menu: drawMenu,
  invitation: drawInvitation,
}

const BRIEFS = {
  everyday:
    'Sample layout with illustrative artwork. Replace the sample business name, services, offer, dates and contact details with your approved information before sharing. Sample photos are AI-generated illustrations, not evidence of your work.',
  variant:
    'Original editable sample. Replace bracketed details and sample services with your approved information. Sample artwork is illustrative, not evidence of your work.',
}

/**
 * Returns a new design with the layout that has this key. If the key is unknown, uses the first
 * layout.
 */
export const starterDesignForKey = (key: string): CreativeDocument =>
  buildStarterLayout(STARTER_LAYOUTS.find((layout) => layout.key === key) ?? STARTER_LAYOUTS[0]!)

function buildStarterLayout(layout: StarterLayout): CreativeDocument {
  const { category, style, name, slide } = layout
  const look = getTemplateLook(style, category)
  const pages: DesignPage[] = []
  let notes = ''
  const addPage = (title: string, size: { width: number; height: number } = layout) => {
    const { width, height } = size
    const page = { title, width, height, background: look.paper, elements: [] }
    pages.push(page)
    return createPagePen(page, look)
  }
  if (category === 'presentation') {
    if (isBaseStyle(style))
      for (const kind of slide === 'deck' ? SLIDES : [slide ?? 'cover'])
        drawSlide(addPage(kind), kind)
    else
      for (const [index, title] of CHAPTERS.entries())
        drawPresentationSlide(addPage(title), index, style)
  } else {
    const setNotes = (text: string) => (notes = text)
    DRAW_FUNCTIONS[category]({
      pen: addPage(name),
      format: category,
      style,
      addPage,
      note: setNotes,
    })
  }
  const [first, ...otherPages] = pages
  return fitStarterText({
    ...newCreativeDocument(),
    ...first!,
    title: name,
    ...(otherPages.length > 0 && { pages: otherPages }),
    brief: BRIEFS[isBaseStyle(style) ? 'everyday' : 'variant'],
    notes,
    bleed_mm: 0,
    brand: createBrandKitFromLook(look, style),
  })
}

/**
 * Returns a brand kit with the layout's colors and fonts, so that the user can later replace them
 * by choosing another kit.
 */
function createBrandKitFromLook(
  { ink, accent, paper, highlight, isSerif }: Look,
  style: LayoutStyle,
) {
  return {
    name: PALETTES[style].name,
    company_id: null,
    colors: isBaseStyle(style) ? [ink, accent, paper] : [ink, accent, paper, highlight],
    heading_font: isSerif ? 'Georgia' : 'Arial',
    body_font: 'Arial',
    logo_file_id: null,
    asset_ids: [],
    questionnaire: {},
    notes: '',
  }
}

/**
 * Reduces the font size of texts in a layout that are too long for their boxes. Outside of
 * browsers, text can't be measured, so the design stays unchanged.
 */
export function fitStarterText(document: CreativeDocument): CreativeDocument {
  if (!globalThis.document) return document
  return mapPages(document, (page) => ({
    ...page,
    elements: page.elements.map((element) => {
      if (element.type !== 'text') return element
      const { width, height } = element
      const fitted = fitTextToBox({ ...element, width: 0.97 * width, height: 0.96 * height })
      return { ...element, font_size: fitted.font_size! }
    }),
  }))
}
