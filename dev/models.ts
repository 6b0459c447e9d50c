import type { Plugin } from 'vite'

interface ModelJson {
  weightsManifest: { paths: string[] }[]
}

const FOLDER = 'models/nsfw'

/** The package carries its model as scripts full of text. As plain files it is a quarter smaller, and a worker can read it by itself. */
async function modelFiles(): Promise<Record<string, string | Uint8Array>> {
  const { MobileNetV2MidModel: model } = await import('nsfwjs/models/mobilenet_v2_mid')
  const { default: json } = (await model.modelJson()) as { default: ModelJson }
  const shards = await Promise.all(model.weightBundles.map(async (load) => ((await load()) as { default: string }).default))
  const [weights] = json.weightsManifest
  const described = { ...json, weightsManifest: [{ ...weights, paths: ['weights.bin'] }] }
  return { 'model.json': JSON.stringify(described), 'weights.bin': Buffer.concat(shards.map((text) => Buffer.from(text, 'base64'))) }
}

/** Serves the model of the picture check under /models/nsfw/ and puts it into the build. */
export function models(): Plugin {
  let files: ReturnType<typeof modelFiles> | undefined
  return {
    name: 'kivora-models',
    configureServer(server) {
      server.middlewares.use(`/${FOLDER}/`, async (request, response, next) => {
        files ??= modelFiles()
        const file = (await files)[request.url!.slice(1)]
        if (!file) return next()
        response.setHeader('Content-Type', typeof file === 'string' ? 'application/json' : 'application/octet-stream')
        response.end(file)
      })
    },
    async generateBundle() {
      for (const [name, source] of Object.entries(await modelFiles()))
        this.emitFile({ type: 'asset', fileName: `${FOLDER}/${name}`, source })
    },
  }
}
