/*
 * Draws the pages of magazine-style ads. `drawMagazineAdScene` first creates a set of tools bound
 * to one page, its look and its texts, then draws the company name and passes the tools to the
 * layout function of the template. The last scene takes a separate path that is common to all
 * layouts. Layouts choose the boxes, while the tools supply texts, sizes and photos, so a layout
 * doesn't need to know whether the user has supplied photos. Objects are drawn from back to front.
 */
import type { DesignPage } from '../../document/records.ts'
import type { StarterArtworkKey } from '../../document/starterArtwork.ts'
import { createPagePen, type Box, type Look } from '../pen.ts'
import type { MagazineAd } from './adTemplates.ts'
import { getPhotoNameAndFileId, type AdPhoto } from './scenes.ts'

/**
 * The third text is the small note at the bottom of a scene. In the last scene, it holds the
 * contact details instead.
 */
export type SceneCopy = readonly [headline: string, supportingText: string, note: string]

/**
 * `index` starts at 0. The caller decides which scene is the last one, since the total isn't known
 * here.
 */
interface Scene {
  template: MagazineAd
  copy: SceneCopy
  index: number
  isLast: boolean
  photos: readonly AdPhoto[]
}

// Positions and sizes are fractions of the page's width and height. A `Box` is
// [x, y, width, height]. Most layouts have other boxes on tall pages, and some also on wide ones.
// Some functions of the pen take fewer numbers instead of a `Box`: the height of `pen.label` and
// `pen.rule` is fixed, so they take x, y and width. `pen.motif` takes its center and its size.
const LEFT = 0.075
/**
 * Leaves the same margin on the right as `LEFT` does on the left: 0.075 + 0.85 = 0.925. Many
 * narrower boxes end at 0.925 too, such as 0.56 + 0.365, so keep that edge when moving them.
 */
const FULL_WIDTH = 0.85

/** Draws a scene of an animated ad. The last one looks the same in all layouts. */
export function drawMagazineAdScene(page: DesignPage, look: Look, scene: Scene): void {
  const { template, isLast } = scene
  const tools = createSceneTools(page, look, scene)
  const { pen, isWide, isTall, note, hasUserPhotos, drawPhoto } = tools

  // `drawLastScene` turns the background to the ink color, on which a label in ink would be
  // invisible.
  const companyNameColor = isLast ? look.paper : look.ink
  pen.label('[YOUR COMPANY]', LEFT, isTall ? 0.1 : 0.06, FULL_WIDTH, companyNameColor)
  // Returns early, because the last scene places the photo and the note itself. Going on would
  // draw them twice.
  if (isLast) {
    drawLastScene(tools)
    return
  }

  LAYOUTS[template.layout](tools)
  // These layouts have no photo of their own, so add the user's photo in the corner.
  if (hasUserPhotos && template.group === 'Type & offers')
    drawPhoto(isTall ? [0.76, 0.12, 0.165, 0.06] : [0.76, 0.09, 0.165, 0.08])
  // Small pages leave out the note, which has the smallest type of the scene's texts.
  if (!isSmallPage(page)) {
    const noteBox: Box = isTall ? [LEFT, 0.85, FULL_WIDTH, 0.045] : [LEFT, 0.92, FULL_WIDTH, 0.05]
    pen.body('Scene note', note, noteBox, isWide ? 0.018 : 0.024)
  }
}

/**
 * The limit is inclusive, so a page exactly 320 wide counts as small.
 */
const isSmallPage = ({ width }: DesignPage) => width <= 320

type SceneTools = ReturnType<typeof createSceneTools>

/** Returns what the layouts need: the shape of the page, and functions that draw its content. */
function createSceneTools(page: DesignPage, look: Look, scene: Scene) {
  // `look` and `copy` are bound here once, so that the layouts only pass boxes and, where needed,
  // another color.
  const { template, copy, index, photos } = scene
  const [headline, supportingText, note] = copy
  // At most one of the two is true, and pages in between use the default boxes. For example, 1920
  // x 1080 is wide, 1080 x 1920 is tall, and 1080 x 1350 is neither, because 1350 is less than 1.5
  // * 1080.
  const isWide = page.width > 1.4 * page.height
  const isTall = page.height > 1.5 * page.width
  const headlineSize = isWide ? 0.063 : isTall ? 0.086 : 0.078
  // The wide shape is tested first, so a small page that is also wide gets 0.023 and not the
  // enlarged 0.035.
  const textSize = isWide ? 0.023 : isSmallPage(page) ? 0.035 : 0.029
  const pen = createPagePen(page, look)
  // Both lists need three entries, because `drawPhoto` takes the index modulo 3.
  const samplePictures: readonly StarterArtworkKey[] =
    template.group === 'Service campaigns'
      ? ['home', 'interior', 'workspace']
      : ['retail', 'cafe', 'botanical']
  return {
    pen,
    isWide,
    isTall,
    textSize,
    sceneNumber: index + 1,
    note,
    hasUserPhotos: photos.length > 0,
    drawHeadline: (box: Box, color = look.ink) =>
      pen.heading('Headline', headline, box, headlineSize, color),
    drawSupportingText: (box: Box, color = look.ink) =>
      pen.body('Supporting copy', supportingText, box, textSize, color),
    /**
     * Draws the user's photo for this scene, or a sample picture. `offset` is for further photos in
     * the same scene: 1 is the photo of the next scene.
     */
    drawPhoto(box: Box, { offset = 0, ...details }: { offset?: number; rotation?: number } = {}) {
      // The sample picture is drawn even if the user has photos. Its element already has the right
      // box and rotation, so only its content is exchanged below.
      const element = pen.photo(samplePictures[(index + offset) % 3]!, box, details)
      // Photos repeat when there are too few: with two photos, index 1 and offset 1 give 2 % 2 =
      // 0, the first photo. Without photos, the remainder is `NaN`, nothing is found and the
      // sample picture stays.
      const userPhoto = photos[(index + offset) % photos.length]
      if (!userPhoto) return
      // Removes the sample's image data, so that the element refers to the user's file alone.
      delete element.image
      Object.assign(element, getPhotoNameAndFileId(userPhoto))
    },
  }
}

/**
 * Uses the colors in reverse, with paper-colored texts on an ink background. A photo appears only
 * if the user has supplied some; sample pictures are left out here.
 */
function drawLastScene(tools: SceneTools) {
  const { pen, isWide, isTall, textSize, note, hasUserPhotos } = tools
  const { drawHeadline, drawSupportingText, drawPhoto } = tools
  const { ink, paper, highlight, isSerif } = pen.look
  // Changes the page itself. The caller copies the page after drawing, so the new background is
  // kept.
  pen.page.background = ink
  if (isSerif) pen.motif(0.8, 0.23, 0.13, highlight)
  else pen.stripes([0.75, 0.22, 0.17, 0.23], highlight)
  drawHeadline([LEFT, 0.24, isWide ? 0.62 : 0.64, isTall ? 0.18 : 0.29], paper)
  // Narrower when there is a photo: the text then ends at 0.665 and the photo starts at 0.73.
  drawSupportingText([LEFT, isTall ? 0.53 : 0.59, hasUserPhotos ? 0.59 : FULL_WIDTH, 0.12], paper)
  if (hasUserPhotos) drawPhoto(isTall ? [0.73, 0.49, 0.195, 0.13] : [0.73, 0.55, 0.195, 0.17])
  // Drawn before the contact text, which lies on top of it. On tall pages, the box spans 0.7 to
  // 0.79 and the text 0.722 to 0.772, so both need to move together.
  pen.box('Closing action', [LEFT, isTall ? 0.7 : 0.77, FULL_WIDTH, 0.09], highlight)
  pen.body('Contact', note, [0.095, isTall ? 0.722 : 0.79, 0.81, 0.05], textSize)
}

/**
 * The record type requires an entry for each layout name, so a new name in `MagazineAd` doesn't
 * compile without a function here.
 */
const LAYOUTS: Record<MagazineAd['layout'], (tools: SceneTools) => void> = {
  journal: drawJournal,
  mosaic: drawMosaic,
  scrapbook: drawScrapbook,
  craft: drawScrapbook,
  directory: drawDirectory,
  'case-study': drawCaseStudy,
  'offer-cards': drawOfferCards,
  program: drawProgram,
  'type-play': drawTypePlay,
}

/** Returns the box of a headline that fills the width of the page, below the company's name. */
const getTopBox = (
  isTall: boolean,
  { tallHeight, otherHeight }: { tallHeight: number; otherHeight: number },
): Box => (isTall ? [LEFT, 0.18, FULL_WIDTH, tallHeight] : [LEFT, 0.16, FULL_WIDTH, otherHeight])

function drawJournal(tools: SceneTools) {
  const { pen, isWide, isTall, sceneNumber, drawHeadline, drawSupportingText, drawPhoto } = tools
  const { paper } = pen.look
  // Wide pages put the texts beside the photo and leave out the caption strip.
  if (isWide) {
    drawPhoto([0.56, 0.18, 0.365, 0.57])
    drawHeadline([LEFT, 0.22, 0.43, 0.27])
    drawSupportingText([LEFT, 0.58, 0.43, 0.14])
    pen.label('A CLOSER LOOK', 0.56, 0.8, 0.365)
    return
  }
  drawHeadline(getTopBox(isTall, { tallHeight: 0.15, otherHeight: 0.2 }))
  drawPhoto(isTall ? [LEFT, 0.37, 0.61, 0.31] : [LEFT, 0.4, 0.61, 0.32])
  // Has the same top and height as the photo, so that the two read as one band. The photo ends at
  // 0.685 and the strip starts at 0.72.
  pen.box('Caption strip', isTall ? [0.72, 0.37, 0.205, 0.31] : [0.72, 0.4, 0.205, 0.32])
  const numberBox: Box = [0.74, isTall ? 0.42 : 0.44, 0.165, 0.1]
  // The fixed zero gives two digits, such as "01" for the first scene, as long as the ad has fewer
  // than ten scenes.
  pen.heading('Frame number', `0${sceneNumber}`, numberBox, 0.09, paper)
  const captionBox: Box = [0.74, isTall ? 0.58 : 0.6, 0.165, 0.08]
  pen.body('Caption', '[Place]\n[Date]', captionBox, 0.026, paper)
  drawSupportingText([LEFT, isTall ? 0.75 : 0.79, FULL_WIDTH, 0.1])
}

function drawMosaic({ isTall, drawHeadline, drawSupportingText, drawPhoto }: SceneTools) {
  // Shared by the three photos, which keeps them aligned. The two small ones end at 0.162 + 0.138
  // = 0.3 below it, exactly where the large one ends.
  const photosTop = isTall ? 0.36 : 0.41
  drawHeadline(getTopBox(isTall, { tallHeight: 0.14, otherHeight: 0.2 }))
  drawPhoto([LEFT, photosTop, 0.48, 0.3])
  // The offsets show the photos of the next two scenes, so the three sample pictures all differ.
  // With fewer than three user photos, some repeat.
  drawPhoto([0.58, photosTop, 0.345, 0.138], { offset: 1 })
  drawPhoto([0.58, photosTop + 0.162, 0.345, 0.138], { offset: 2 })
  drawSupportingText([LEFT, isTall ? 0.73 : 0.78, FULL_WIDTH, 0.1])
}

function drawScrapbook(tools: SceneTools) {
  const { pen, isWide, isTall, drawHeadline, drawSupportingText, drawPhoto } = tools
  const { soft } = pen.look
  // The paper and the photo have to share one angle, or the photo would look crooked on its paper.
  const tilted = { rotation: -3 }
  if (isWide) {
    drawHeadline([LEFT, 0.22, 0.44, 0.3])
    drawSupportingText([LEFT, 0.65, 0.43, 0.13])
    pen.box('Photo paper', [0.57, 0.2, 0.33, 0.57], soft, tilted)
    drawPhoto([0.59, 0.23, 0.29, 0.43], tilted)
    pen.motif(0.88, 0.73, 0.07)
    return
  }
  const photoTop = isTall ? 0.39 : 0.4
  const photoHeight = isTall ? 0.27 : 0.29
  drawHeadline(getTopBox(isTall, { tallHeight: 0.15, otherHeight: 0.2 }))
  // The paper is drawn first and is larger than the photo. It shows 0.015 above and 0.035 below
  // it, like the wide lower border of an instant photo.
  pen.box('Photo paper', [0.1, photoTop, 0.58, photoHeight + 0.035], soft, tilted)
  drawPhoto([0.12, photoTop + 0.015, 0.54, photoHeight - 0.015], tilted)
  pen.motif(0.8, photoTop + 0.45 * photoHeight, 0.13)
  drawSupportingText([LEFT, isTall ? 0.74 : 0.8, FULL_WIDTH, 0.1])
}

function drawDirectory(tools: SceneTools) {
  const { pen, isWide, isTall, textSize, drawHeadline, drawSupportingText, drawPhoto } = tools
  // Wide pages leave out the list of services and use the space for larger text and photo areas.
  if (isWide) {
    drawHeadline([LEFT, 0.2, 0.46, 0.27])
    drawPhoto([0.62, 0.18, 0.305, 0.45])
    drawSupportingText([LEFT, 0.58, 0.47, 0.14])
    return
  }
  drawHeadline(getTopBox(isTall, { tallHeight: 0.15, otherHeight: 0.21 }))
  drawPhoto(isTall ? [LEFT, 0.38, 0.37, 0.25] : [LEFT, 0.43, 0.37, 0.24])
  // Matches the top and height of the photo beside it, so the two boxes have to be changed
  // together.
  const servicesBox: Box = isTall ? [0.48, 0.38, 0.445, 0.25] : [0.48, 0.43, 0.445, 0.24]
  pen.box('Service field', servicesBox, pen.look.soft)
  const servicesTextBox: Box = [0.505, isTall ? 0.42 : 0.47, 0.395, 0.16]
  pen.body('Service list', '[Service]\n[Service]\n[Service]', servicesTextBox, textSize)
  drawSupportingText([LEFT, isTall ? 0.73 : 0.79, FULL_WIDTH, 0.1])
}

function drawCaseStudy(tools: SceneTools) {
  const { pen, isWide, isTall, drawHeadline, drawSupportingText, drawPhoto } = tools
  if (isWide) {
    drawPhoto([LEFT, 0.2, 0.4, 0.55])
    drawHeadline([0.53, 0.21, 0.395, 0.3])
    drawSupportingText([0.53, 0.59, 0.395, 0.15])
    return
  }
  // Both variants end at 0.46 (0.18 + 0.28 and 0.16 + 0.3), which is why the label below can stay
  // at 0.51 for all shapes that aren't wide.
  drawPhoto(isTall ? [LEFT, 0.18, FULL_WIDTH, 0.28] : [LEFT, 0.16, FULL_WIDTH, 0.3])
  pen.label('PROJECT / [NAME]', LEFT, 0.51, FULL_WIDTH)
  drawHeadline(isTall ? [LEFT, 0.58, FULL_WIDTH, 0.14] : [LEFT, 0.59, FULL_WIDTH, 0.18])
  drawSupportingText([LEFT, isTall ? 0.77 : 0.81, FULL_WIDTH, 0.08])
}

function drawOfferCards(tools: SceneTools) {
  const { pen, isTall, textSize, drawHeadline, drawSupportingText } = tools
  const { ink, paper, soft } = pen.look
  drawHeadline([LEFT, 0.19, FULL_WIDTH, isTall ? 0.16 : 0.24])
  // On pages that aren't tall, the rows start at 0.49, 0.595 and 0.7, and the last one ends at
  // 0.78, above the supporting text at 0.84. Another row would run into that text.
  const firstRowTop = isTall ? 0.43 : 0.49
  const rowDistance = isTall ? 0.115 : 0.105
  const rowHeight = isTall ? 0.09 : 0.08
  for (const [row, text] of ['[THE OFFER]', '[WHAT’S INCLUDED]', '[DATES / TERMS]'].entries()) {
    const top = firstRowTop + row * rowDistance
    // The first row holds the offer itself and stands out through reversed colors.
    const [background, textColor] = row === 0 ? [ink, paper] : [soft, ink]
    pen.box('Offer row', [LEFT, top, FULL_WIDTH, rowHeight], background)
    pen.body('Offer detail', text, [0.1, top + 0.022, 0.8, 0.045], textSize, textColor)
  }
  drawSupportingText([LEFT, isTall ? 0.81 : 0.84, FULL_WIDTH, 0.065])
}

function drawProgram(tools: SceneTools) {
  const { pen, isTall, textSize, drawHeadline, drawSupportingText } = tools
  drawHeadline(isTall ? [LEFT, 0.18, FULL_WIDTH, 0.16] : [LEFT, 0.17, FULL_WIDTH, 0.23])
  const firstRowTop = isTall ? 0.42 : 0.46
  for (const [row, text] of ['Welcome', '[Main activity]', 'Questions'].entries()) {
    // Rows are 0.1 apart. The text takes 0.07 and the line follows at 0.08, which leaves 0.02
    // before the next row. On tall pages, the last line is at 0.7, above the supporting text at
    // 0.8.
    const top = firstRowTop + 0.1 * row
    pen.body('Program item', `[Time]   ${text}`, [LEFT, top, FULL_WIDTH, 0.07], textSize)
    pen.rule(LEFT, top + 0.08, FULL_WIDTH, pen.look.soft)
  }
  drawSupportingText([LEFT, isTall ? 0.8 : 0.83, FULL_WIDTH, 0.07])
}

function drawTypePlay(tools: SceneTools) {
  const { pen, isWide, isTall, drawHeadline, drawSupportingText } = tools
  const { accent, highlight } = pen.look
  // Drawn first, so it lies behind the colored box wherever the two meet.
  pen.motif(isWide ? 0.85 : 0.8, isTall ? 0.4 : 0.51, isWide ? 0.09 : 0.12)
  const headlineBackground: Box = isTall ? [0.065, 0.24, 0.69, 0.22] : [0.065, 0.23, 0.69, 0.3]
  // Only the box is tilted, while the headline on top stays level. The headline is inset by 0.025
  // on the left and at the top, which leaves room for the slanted edges.
  pen.box('Type field', headlineBackground, highlight, { rotation: -2 })
  drawHeadline(isTall ? [0.09, 0.265, 0.62, 0.18] : [0.09, 0.255, 0.62, 0.25])
  pen.stripes([LEFT, isTall ? 0.62 : 0.66, 0.35, 0.025], accent)
  drawSupportingText([LEFT, isTall ? 0.73 : 0.77, FULL_WIDTH, 0.13])
}
