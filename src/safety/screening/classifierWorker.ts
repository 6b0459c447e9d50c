import { type GraphModel, loadGraphModel } from '@tensorflow/tfjs-converter'
import { browser, cast, div, expandDims, ready, setBackend, type Tensor, tidy } from '@tensorflow/tfjs-core'
import '@tensorflow/tfjs-backend-webgl'
import type { ClassifierAnswers, ClassifierQuestion, ClassifierReply } from './classifierMessages'
import type { Region } from './cropRegions'
import { isFlatFrame } from './isFlatFrame'
import type { Classes } from './verdict'

const MODEL = '/models/nsfw/model.json'
const INPUT_PX = 224
/** In the order of the model's output. */
const CLASSES = ['Drawing', 'Hentai', 'Neutral', 'Porn', 'Sexy']

const input = new OffscreenCanvas(INPUT_PX, INPUT_PX)
const pen = input.getContext('2d', { willReadFrequently: true })!
pen.imageSmoothingQuality = 'medium'
let model: GraphModel
let picture: ImageBitmap | undefined

function drawRegion(image: ImageBitmap, { x, y, w, h }: Region): void {
  pen.fillStyle = '#7f7f7f'
  pen.fillRect(0, 0, INPUT_PX, INPUT_PX)
  pen.drawImage(image, x, y, w, h, 0, 0, INPUT_PX, INPUT_PX)
}

async function classify(): Promise<Classes> {
  const pixels = pen.getImageData(0, 0, INPUT_PX, INPUT_PX)
  const output = tidy(() => model.predict(expandDims(div(cast(browser.fromPixels(pixels), 'float32'), 255))) as Tensor)
  const chances = await output.data<'float32'>()
  output.dispose()
  // The phone may take the GPU context away at any time. Afterwards all results are zeros, and every picture would seem harmless.
  const sum = chances.reduce((whole, chance) => whole + chance, 0)
  if (!(Math.abs(sum - 1) < 0.05)) throw new Error('no probabilities')
  return Object.fromEntries(CLASSES.map((name, at) => [name, chances[at]!]))
}

async function load(): Promise<ClassifierAnswers['load']> {
  if (!(await setBackend('webgl'))) return 'no-webgl'
  await ready()
  model = await loadGraphModel(MODEL)
  // The first classification is slow, because it compiles the shaders. So it runs here, before the user waits for one. If the GPU fails, so
  // does the check that follows. Here, it would look like a failed download, which is repeated.
  await classify().catch(() => {})
  return 'ready'
}

async function answerQuestion(question: ClassifierQuestion): Promise<ClassifierAnswers[keyof ClassifierAnswers]> {
  if (question.kind === 'load') return load()
  if (question.kind === 'close' || question.picture) {
    picture?.close()
    picture = undefined
  }
  if (question.kind === 'close') return null
  picture ??= question.picture
  if (!picture) throw new Error('no picture')
  drawRegion(picture, question.region ?? { x: 0, y: 0, w: picture.width, h: picture.height })
  return question.skipFlat && isFlatFrame(input) ? 'flat' : classify()
}

self.onmessage = async ({ data: { id, ...question } }: MessageEvent<ClassifierQuestion & { id: number }>) => {
  const postReply = (message: ClassifierReply) => self.postMessage(message)
  try {
    postReply({ id, answer: await answerQuestion(question as ClassifierQuestion) })
  } catch (error) {
    postReply({ id, failed: String(error) })
  }
}
