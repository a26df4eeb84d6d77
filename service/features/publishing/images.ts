/*
 * Answers requests for website and newsletter images with a stored illustration. The allowance
 * endpoints list the brand kits that can set the style, and the image endpoints check the order,
 * pick an illustration by its words and save it as a file. Both image endpoints share
 * `generateRequestedImage`, but only the WordPress one checks the user's permission first.
 */
import { ACCOUNT } from '../../company/company.ts'
import { refuse, type Call, type World } from '../../world/world.ts'
import blogSites from '../blog/sites.ts'
import items from '../creatives/items.ts'
import { findIllustrationForTags } from '../creatives/pictures.ts'
import files from '../files/files.ts'
import teamAccess from './access.ts'

interface ImageRequest {
  purpose: string
  prompt: string
  reference_mode: string
  /**
   * JSON text with `Options`, since the request also carries a file and sends its other fields as
   * text.
   */
  image_options: string
  reference_image: File
}

interface Options {
  image_style?: string
  image_reference_ids?: number[]
}

const MB = 1024 * 1024
const PICTURES = ['image/jpeg', 'image/png', 'image/webp']

/**
 * Endpoints that create images for websites and newsletters, and save them in My Files. To see an
 * error message, use a description that contains "refuse".
 */
export default function publishingImages(world: World) {
  const sites = world.use(blogSites)
  const savedItems = world.use(items)
  const storedFiles = world.use(files)

  /**
   * Returns the brand kits that can define the style of an image. The one that is named after the
   * company is the default.
   */
  const getImageBrandOptions = (companyName: string, blog_defaults?: object) => {
    const brands = savedItems.all().filter(({ kind }) => kind === 'brand')
    // Only the first word has to match: “Storm Damage Help” selects the first kit whose name
    // starts with “Storm”. Without a match, the default is null.
    const [first = companyName] = companyName.split(' ')
    return {
      brands: brands.map(({ id, name }) => ({ id, name })),
      auto_brand_id: brands.find(({ name }) => name.startsWith(first))?.id ?? null,
      ...(blog_defaults && { blog_defaults }),
    }
  }

  world.on('GET /api/website-manager/wordpress/sites/:id/image-allowance', ({ params }) => {
    const { site_name: name, style_config: style } = sites.get(params.id)
    return { success: true, image_guidance: getImageBrandOptions(name, style.blog_image) }
  })
  world.on('GET /api/website-manager/qv-sites/:id/workspace/image-allowance', () => ({
    success: true,
    image_guidance: getImageBrandOptions('Storm Damage Help'),
  }))
  world.on('GET /api/marketing/mailchimp/draft-designs/image-allowance', () => ({
    success: true,
    guidance: getImageBrandOptions(ACCOUNT.name),
  }))

  // `params` is taken out, and the rest of the call is passed on.
  world.on('POST /api/website-manager/wordpress/sites/:id/image', ({ params, ...call }) => {
    if (world.use(teamAccess).getPermission('wordpress_site', sites.get(params.id).id) !== 'work')
      throw refuse(403, 'Ask an administrator for Work access to make changes.')
    return generateRequestedImage(call)
  })
  // This works above the definition because function declarations are hoisted. As a `const`, the
  // function couldn't be used here yet.
  world.on('POST /api/website-manager/qv-sites/:id/workspace/image', generateRequestedImage)

  function generateRequestedImage({ request, json }: Pick<Call, 'request' | 'json'>) {
    const { purpose, prompt, reference_mode: mode, ...order } = json<ImageRequest>()
    const { image_options = '{}', reference_image: reference } = order
    const options = JSON.parse(image_options) as Options
    if (!request.headers.get('x-client-request-id')) throw refuse(422, 'Give this request a name.')
    if (!prompt || !['page', 'post', 'event'].includes(purpose ?? ''))
      throw refuse(422, 'Enter what the image is for.')
    // An edit works on exactly one uploaded image, so it can't be combined with ids of saved
    // reference images.
    if (mode === 'edit' && (!reference || options.image_reference_ids?.length))
      throw refuse(422, 'Send only the image to edit.')
    if (reference && !isSupportedReferenceImage(reference))
      throw refuse(422, 'Use a JPEG, PNG or WebP image up to 8 MB.')
    // The style is searched along with the prompt, so it influences the illustration and can also
    // trigger the sample error.
    const words = `${prompt} ${options.image_style ?? ''}`.toLowerCase()
    // Returned instead of thrown, because a failed generation is a regular result with its own
    // status. Nothing has been saved at this point.
    if (words.includes('refuse')) return REFUSED
    // The caller only gets the id of the new file. `madeFrom` records the reference images that it
    // was based on.
    const { id } = storedFiles.add({
      content: new File([findIllustrationForTags(words)], 'website-image.webp', {
        type: 'image/webp',
      }),
      title: 'Website image',
      origin: 'outputs',
      madeFrom: options.image_reference_ids ?? [],
    })
    return { success: true, status: 'succeeded', result: { provider: { file_id: id } } }
  }
  return { getImageGuidance: getImageBrandOptions }
}

const REFUSED = {
  success: false,
  status: 'failed',
  error: 'This image couldn’t be generated. Try a different description.',
}

/**
 * Empty files are refused. The limit is inclusive: a file of exactly 8 × 1,048,576 = 8,388,608
 * bytes is accepted.
 */
const isSupportedReferenceImage = ({ type, size }: File) =>
  PICTURES.includes(type) && size > 0 && size <= 8 * MB
