import type { MadeFiles } from './assets.ts'

interface ModelJson {
  weightsManifest: { paths: string[] }[]
}

const FOLDER = '/models/nsfw'

/**
 * The model that screens pictures. Its package ships it as scripts full of text; plain files are a quarter smaller, and a worker can load
 * them itself.
 */
export async function modelFiles(): Promise<MadeFiles> {
  const { MobileNetV2MidModel: model } = await import('nsfwjs/models/mobilenet_v2_mid')
  const { default: json } = (await model.modelJson()) as { default: ModelJson }
  const shards = await Promise.all(model.weightBundles.map(async (load) => ((await load()) as { default: string }).default))
  const [weights] = json.weightsManifest
  const paths = weights!.paths.map((path) => `${path}.bin`)
  const described = { ...json, weightsManifest: [{ ...weights, paths }] }
  return {
    [`${FOLDER}/model.json`]: Buffer.from(JSON.stringify(described)),
    ...Object.fromEntries(paths.map((path, k) => [`${FOLDER}/${path}`, Buffer.from(shards[k]!, 'base64')])),
  }
}
