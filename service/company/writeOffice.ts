/*
 * Writes Word documents, workbooks and presentations as ZIP archives of XML. The exported
 * functions turn Markdown or CSV into a list of parts, and createOfficeFile adds the content types
 * and the relationship files that connect them, then zips everything in memory. The XML of a part
 * refers to other parts by their position in its list of uses, so that list and the "r1" or "r2"
 * in the XML have to change together. Text from the caller passes through escapeXml before it
 * enters the markup, except for cells that are plain numbers.
 */
import { strToU8, zipSync } from 'fflate'
import { parseCsvCells } from '../world/csv.ts'
import { markdownToText } from './plainText.ts'
import { escapeXml } from './xml.ts'

/** One of the files that an Office document consists of. */
interface Part {
  /**
   * Has no leading slash: it is the name of the ZIP entry, and createOfficeFile puts the slash in
   * front where a package path needs one.
   */
  path: string
  /** Content type of this file, without the prefix that all content types in the document share. */
  type: string
  /**
   * Starts with the root element, because createOfficeFile adds the XML declaration.
   */
  xml: string
  /**
   * Paths of the other files in the Office document that this file uses. Its XML refers to the
   * first one as "r1".
   */
  uses?: readonly string[]
}

const OFFICE = 'application/vnd.openxmlformats-officedocument'
const PACKAGE = 'http://schemas.openxmlformats.org/package/2006'
/**
 * Serves both as the namespace of "r:id" attributes and as the prefix of the relationship types.
 */
const RELATIONS = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships'

/**
 * Creates an Office document from its parts. The first one is the main part, to which the others
 * belong.
 */
function createOfficeFile(name: string, parts: readonly [Part, ...Part[]]): File {
  const [main, ...others] = parts
  const files: Record<string, string> = {}
  const addRelationshipsFile = (path: string, targets: readonly string[]) => {
    // The kind of a relationship is the last piece of the target's type: "wordprocessingml.styles"
    // gives "styles". Each target must therefore be the path of one of the parts. The main part is
    // the exception, because the package has to point to it as "officeDocument".
    const links = targets.map((target, index) => {
      const type = parts
        .find((part) => part.path === target)
        ?.type.split('.')
        .at(-1)
      const kind = target === main.path ? 'officeDocument' : type
      return `<Relationship Id="r${index + 1}" Type="${RELATIONS}/${kind}" Target="/${target}"/>`
    })
    // The relationships of "word/document.xml" go to "word/_rels/document.xml.rels". The empty
    // path stands for the whole package and gives "_rels/.rels".
    files[path.replace(/[^/]*$/, '_rels/$&.rels')] =
      `<Relationships xmlns="${PACKAGE}/relationships">${links.join('')}</Relationships>`
  }
  // Only the main part's content type ends in ".main". It stays at index 0, so that each type
  // lines up with the path at the same index in the parts.
  const types = [`${main.type}.main`, ...others.map(({ type }) => type)].map(
    (type, index) =>
      `<Override PartName="/${parts[index]?.path}" ContentType="${OFFICE}.${type}+xml"/>`,
  )
  files['[Content_Types].xml'] =
    `<Types xmlns="${PACKAGE}/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>${types.join('')}</Types>`
  addRelationshipsFile('', [main.path])
  for (const { path, xml, uses } of parts) {
    files[path] = xml
    if (uses) addRelationshipsFile(path, uses)
  }
  const content = Object.entries(files).map(([path, xml]) => [
    path,
    strToU8(`<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n${xml}`),
  ])
  return new File([new Uint8Array(zipSync(Object.fromEntries(content)))], name, {
    type: `${OFFICE}.${main.type}`,
  })
}

/** Creates a Word document from Markdown. Headings are in larger, bold text. */
export function createWordFile(name: string, text: string): File {
  // The style depends on the raw line, because markdownToText removes the "#" of a heading. Lines
  // without any words left, such as blank ones or the separator of a table, produce no paragraph;
  // the spacing in the default style keeps paragraphs apart. Font sizes are in half points, so 30
  // is 15 points.
  const paragraphs = text.split('\n').flatMap((line) => {
    const words = markdownToText(line)
    const style = line.startsWith('#') ? '<w:rPr><w:b/><w:sz w:val="30"/></w:rPr>' : ''
    return words.trim()
      ? `<w:p><w:r>${style}<w:t xml:space="preserve">${escapeXml(words)}</w:t></w:r></w:p>`
      : []
  })
  // Letter paper with margins of one inch, in twentieths of a point: 12240 / 1440 is 8.5 inches.
  // The section properties must be the last element of the body.
  const page = `<w:sectPr><w:pgSz w:w="12240" w:h="15840"/><w:pgMar w:top="1440" w:right="1440" w:bottom="1440" w:left="1440" w:header="720" w:footer="720" w:gutter="0"/></w:sectPr>`
  const letters = '<w:rPr><w:rFonts w:ascii="Calibri" w:hAnsi="Calibri"/><w:sz w:val="22"/></w:rPr>'
  return createOfficeFile(name, [
    {
      path: 'word/document.xml',
      type: 'wordprocessingml.document',
      xml: `<w:document ${WORD}><w:body>${paragraphs.join('')}${page}</w:body></w:document>`,
      uses: ['word/styles.xml'],
    },
    {
      path: 'word/styles.xml',
      type: 'wordprocessingml.styles',
      xml: `<w:styles ${WORD}><w:docDefaults><w:rPrDefault>${letters}</w:rPrDefault><w:pPrDefault><w:pPr><w:spacing w:after="120"/></w:pPr></w:pPrDefault></w:docDefaults></w:styles>`,
    },
  ])
}

const WORD = 'xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main"'

/** Creates a workbook with one sheet from CSV. */
export function createSpreadsheet(name: string, csv: string): File {
  // Rows and cells carry no references, so their order alone decides where they appear. An empty
  // cell is still written, as empty text, or the cells after it would move to the left.
  const rows = parseCsvCells(csv).map((cells) => `<row>${cells.map(createCellXml).join('')}</row>`)
  return createOfficeFile(name, [
    {
      path: 'xl/workbook.xml',
      type: 'spreadsheetml.sheet',
      xml: `<workbook ${SHEET} xmlns:r="${RELATIONS}"><sheets><sheet name="Sheet 1" sheetId="1" r:id="r1"/></sheets></workbook>`,
      uses: ['xl/worksheets/sheet1.xml'],
    },
    {
      path: 'xl/worksheets/sheet1.xml',
      type: 'spreadsheetml.worksheet',
      xml: `<worksheet ${SHEET}><sheetData>${rows.join('')}</sheetData></worksheet>`,
    },
  ])
}

const SHEET = 'xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"'

/**
 * Creates the XML of a spreadsheet cell. Numbers become numeric cells, but "0042" stays text,
 * because it would lose its zeros.
 */
const createCellXml = (text: string) =>
  /^-?(?:0|[1-9]\d{0,14})(?:\.\d+)?$/.test(text)
    ? `<c><v>${text}</v></c>`
    : `<c t="inlineStr"><is><t xml:space="preserve">${escapeXml(text)}</t></is></c>`

/**
 * Creates slides from Markdown: one for each heading, or for each paragraph if there are no
 * headings.
 */
export function createPresentation(name: string, text: string): File {
  // The lookahead leaves the "#" at the start of its part, where markdownToText can remove it.
  // Text before the first heading gets a slide of its own: "Intro", "# A" and "## B" on separate
  // lines make three slides.
  const parts = text.trim().split(/^#/m.test(text) ? /\n(?=#)/ : /\n\s*\n/)
  const slides = parts.map((part, index): Part => {
    // The first line that isn't blank becomes the title. An empty text still gives one slide, with
    // an empty title.
    const [title = '', ...lines] = markdownToText(part)
      .split('\n')
      .filter((line) => line.trim())
    return {
      path: `ppt/slides/slide${index + 1}.xml`,
      type: 'presentationml.slide',
      xml: createSlideXml(
        'sld',
        `${createTextBoxXml(2, 500_000, 40, [title])}${createTextBoxXml(3, 1_800_000, 24, lines)}`,
      ),
      uses: ['ppt/slideLayouts/slideLayout1.xml'],
    }
  })
  // Slide IDs start at 256, the lowest that the format allows. The relationship number is two
  // ahead of the index because "r1" is the slide master: the third slide has index 2, ID 258 and
  // "r4".
  const ids = slides.map((_, index) => `<p:sldId id="${256 + index}" r:id="r${index + 2}"/>`)
  return createOfficeFile(name, [
    {
      path: 'ppt/presentation.xml',
      type: 'presentationml.presentation',
      xml: `<p:presentation ${SLIDE}><p:sldMasterIdLst><p:sldMasterId id="2147483648" r:id="r1"/></p:sldMasterIdLst><p:sldIdLst>${ids.join('')}</p:sldIdLst><p:sldSz cx="12192000" cy="6858000"/><p:notesSz cx="6858000" cy="9144000"/></p:presentation>`,
      uses: ['ppt/slideMasters/slideMaster1.xml', ...slides.map(({ path }) => path)],
    },
    ...slides,
    {
      path: 'ppt/slideMasters/slideMaster1.xml',
      type: 'presentationml.slideMaster',
      xml: createSlideXml(
        'sldMaster',
        '',
        `<p:clrMap bg1="lt1" tx1="dk1" bg2="lt2" tx2="dk2" ${ACCENTS.map((name) => `${name}="${name}"`).join(' ')}/><p:sldLayoutIdLst><p:sldLayoutId id="2147483649" r:id="r1"/></p:sldLayoutIdLst>`,
      ),
      uses: ['ppt/slideLayouts/slideLayout1.xml', 'ppt/theme/theme1.xml'],
    },
    {
      path: 'ppt/slideLayouts/slideLayout1.xml',
      type: 'presentationml.slideLayout',
      xml: createSlideXml('sldLayout', ''),
      uses: ['ppt/slideMasters/slideMaster1.xml'],
    },
    { path: 'ppt/theme/theme1.xml', type: 'theme', xml: createOfficeThemeXml() },
  ])
}

const DRAWING = 'xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"'
/**
 * Evaluated while the module loads, so DRAWING and RELATIONS must be declared above it.
 */
const SLIDE = `${DRAWING} xmlns:r="${RELATIONS}" xmlns:p="http://schemas.openxmlformats.org/presentationml/2006/main"`

/**
 * ID 1 belongs to the group around the shapes, so text boxes start at 2. The extra XML follows the
 * slide's content, where a slide master needs its color map and list of layouts.
 */
const createSlideXml = (elementName: string, shapes: string, extraXml = '') =>
  `<p:${elementName} ${SLIDE}><p:cSld><p:spTree><p:nvGrpSpPr><p:cNvPr id="1" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr/>${shapes}</p:spTree></p:cSld>${extraXml}</p:${elementName}>`

function createTextBoxXml(
  id: number,
  top: number,
  fontSize: number,
  lines: readonly string[],
): string {
  // A text body needs at least one paragraph, so a slide with only a title gets no second box.
  if (lines.length === 0) return ''
  const text = lines.map(
    (line) =>
      `<a:p><a:r><a:rPr lang="en-US" sz="${fontSize}00"/><a:t>${escapeXml(line)}</a:t></a:r></a:p>`,
  )
  // Positions are in EMUs, 12,700 to a point, while font sizes are in hundredths of a point. The
  // title's box starts at 500,000 and is 40 * 25,000 = 1,000,000 high, so it ends above the second
  // box at 1,800,000.
  return `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="Text ${id}"/><p:cNvSpPr txBox="1"/><p:nvPr/></p:nvSpPr><p:spPr><a:xfrm><a:off x="800000" y="${top}"/><a:ext cx="10600000" cy="${fontSize * 25_000}"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></p:spPr><p:txBody><a:bodyPr wrap="square"/><a:lstStyle/>${text.join('')}</p:txBody></p:sp>`
}

const ACCENTS = 'accent1 accent2 accent3 accent4 accent5 accent6 hlink folHlink'.split(' ')

/**
 * Creates the theme of a presentation. A presentation only opens if its theme has colors, fonts,
 * and three of each kind of style.
 */
function createOfficeThemeXml(): string {
  // The format prescribes this order of colors. The two light ones are white, and all others share
  // one dark color.
  const colors = ['dk1', 'lt1', 'dk2', 'lt2', ...ACCENTS].map(
    (name) =>
      `<a:${name}><a:srgbClr val="${name.startsWith('lt') ? 'FFFFFF' : '16324F'}"/></a:${name}>`,
  )
  const font = '<a:latin typeface="Calibri"/><a:ea typeface=""/><a:cs typeface=""/>'
  // "phClr" is a placeholder for the color of the shape that uses the style.
  const fill = '<a:solidFill><a:schemeClr val="phClr"/></a:solidFill>'
  const looks = Object.entries({
    fillStyleLst: fill,
    lnStyleLst: `<a:ln>${fill}</a:ln>`,
    effectStyleLst: '<a:effectStyle><a:effectLst/></a:effectStyle>',
    bgFillStyleLst: fill,
  }).map(([list, look]) => `<a:${list}>${look.repeat(3)}</a:${list}>`)
  return `<a:theme ${DRAWING} name="Plain"><a:themeElements><a:clrScheme name="Plain">${colors.join('')}</a:clrScheme><a:fontScheme name="Plain"><a:majorFont>${font}</a:majorFont><a:minorFont>${font}</a:minorFont></a:fontScheme><a:fmtScheme name="Plain">${looks.join('')}</a:fmtScheme></a:themeElements></a:theme>`
}
