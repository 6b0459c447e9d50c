import { type CSSProperties, useEffect, useRef, useState } from 'react'
import { useNum, usePick } from '#/core/i18n/hooks'
import { SparklesCore } from '#/ui/kit/animation/SparklesCore'
import { Button } from '#/ui/kit/buttons/Button'
import { QrCode } from '#/ui/kit/pictures/QrCode'
import { SoundDisc } from '#/ui/kit/pictures/SoundDisc'
import { scene } from '#/ui/kit/pictures/scene'
import { Waveform } from '#/ui/kit/pictures/Waveform'
import { Spinner } from '#/ui/kit/screens/Spinner'
import { PullRefresh } from '#/ui/kit/scrolling/PullRefresh'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { AdLabel } from '#/ui/kit/text/AdLabel'
import { RichBody } from '#/ui/kit/text/RichBody'
import { ArenaRing } from '#/unused/kit/ArenaRing'
import { IconAround, IconConnect, IconGames, IconMoments, IconProfile, IconQuiz } from '#/unused/kit/areaIcons'
import { Example, Row } from './Example'

const PEAKS = Array.from({ length: 60 }, (_, k) => Math.abs(Math.sin(k * 1.7) * Math.cos(k / 9)))
const NOTICE = {
  fa: '# به کیورا خوش آمدید\n\nاین‌جا **سه چیز** منتظر شماست:\n\n- آدم‌های نزدیک\n- بازی‌های رتبه‌دار\n- هر روز یک **صندوق** تازه\n\nسؤالی دارید؟ همین‌جا بنویسید.',
  en: '# Welcome to Kivora\n\n**Three things** wait for you here:\n\n- people near you\n- ranked games\n- a new **chest** every day\n\nA question? Write it right here.',
}

function Playing() {
  const wave = useRef<HTMLSpanElement>(null)
  useEffect(() => {
    const step = setInterval(() => wave.current?.style.setProperty('--kv-wave-p', String((Date.now() % 6000) / 6000)), 50)
    return () => clearInterval(step)
  }, [])
  return <Waveform ref={wave} peaks={PEAKS} className="w-full" />
}

export default function Pieces() {
  const pick = usePick()
  const num = useNum()
  const [refreshed, setRefreshed] = useState(0)
  return (
    <>
      <Example title="Waveform" note="playing, half, to come, none">
        <Playing />
        <Waveform peaks={PEAKS} style={{ '--kv-wave-p': 0.5 } as CSSProperties} fill="var(--kv-love)" />
        <Waveform />
        <Waveform peaks={null} />
      </Example>
      <Example title="SoundDisc" note="lg, md, sm, xs; the first turns">
        <Row>
          <SoundDisc size="lg" seed="night" playing />
          <SoundDisc size="lg" cover={scene(3)} />
          <SoundDisc seed="rain" />
          <SoundDisc size="sm" seed="sea" />
          <SoundDisc size="xs" seed="wind" />
        </Row>
      </Example>
      <Example title="QrCode, ArenaRing, SparklesCore, Spinner">
        <Row>
          <QrCode value="https://kivora.app/i/NILOUFAR" size={132} label="Invitation" />
          {['#ff5c7c', '#7fb2e5'].map((color) => (
            <span key={color} className="relative m-2 size-16 rounded-full bg-surface-3">
              <ArenaRing color={color} />
            </span>
          ))}
          <Spinner size={24} />
        </Row>
        <Button variant="primary" size="lg" block>
          {pick({ fa: 'در جست‌وجوی حریف', en: 'Looking for an opponent' })}
          <SparklesCore count={28} color="white" />
        </Button>
      </Example>
      <Example title="Icons, AdLabel">
        <Row>
          {[IconAround, IconConnect, IconGames, IconQuiz, IconMoments, IconProfile].map((Icon) => (
            <Icon key={Icon.name} size={32} />
          ))}
          <AdLabel>{pick({ fa: 'تبلیغ', en: 'Ad' })}</AdLabel>
        </Row>
      </Example>
      <Example title="RichBody">
        <div className="rounded-card bg-surface p-4 shadow-elev-1">
          <RichBody text={pick(NOTICE)} />
        </div>
      </Example>
      <Example title="Scroller" note="the fades follow the reading direction">
        <Scroller className="-mx-4 flex gap-3 px-4">
          {[1, 2, 3, 4, 5, 6, 7, 8].map((seed) => (
            <img key={seed} src={scene(seed)} alt="" className="size-28 shrink-0 rounded-card" />
          ))}
        </Scroller>
      </Example>
      <Example title="PullRefresh" note="pull the box with a finger">
        <div className="relative h-64 overflow-y-auto rounded-card bg-surface shadow-elev-1">
          <PullRefresh onRefresh={() => new Promise((resolve) => setTimeout(() => resolve(setRefreshed(refreshed + 1)), 900))} />
          <p className="sticky top-0 z-10 border-line border-b bg-surface p-4">{num(refreshed)}</p>
          <p className="h-96 p-4 text-ink-muted">{pick({ fa: 'از بالا به پایین بکشید.', en: 'Pull down from the top.' })}</p>
        </div>
      </Example>
    </>
  )
}
