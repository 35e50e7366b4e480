import { Check, MessageSquare, Phone, Voicemail } from 'lucide-react'
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { cn } from '@/core/cn'
import { Button } from '@/ui/controls/Button'
import { NATIVE_LIST_ROW_CLASS, NativeGroup } from '@/ui/native'
import { PlainFrame } from '../PlainFrame'
import { ChoiceField } from './RegisterAddressPage'

const countries = [
  ['us', 'United States of America'],
  ['uk', 'United Kingdom'],
  ['ca', 'Canada'],
  ['de', 'Germany'],
] as const

const areaCodes = [
  ['212', '212 - New York'],
  ['213', '213 - Los Angeles'],
  ['312', '312 - Chicago'],
  ['415', '415 - San Francisco'],
] as const

const others = [1, 2, 3, 4, 5, 6].map(id => ({ id, number: '(222) 255987565', area: '212 VA' }))

export function RegisterPhonePage() {
  const navigate = useNavigate()
  const [chosen, setChosen] = useState<number | null>(null)
  return (
    <PlainFrame
      title={
        <>
          Check it out, your Marnu number,
          <br />
          ready and waiting to go!
        </>
      }
    >
      <div className="flex flex-col gap-4">
        <p className="flex items-center gap-2 rounded-lg border border-primary px-3 py-2.5 text-sm font-medium tabular-nums">
          <Check aria-hidden className="size-4 text-link" />
          (256) 234555897
        </p>
        <p className="text-sm font-medium">Pick a different number</p>
        <div className="grid grid-cols-2 gap-3">
          <ChoiceField
            label="Country (Required)"
            placeholder="Select country"
            options={countries}
            defaultValue="us"
          />
          <ChoiceField label="Area Code" placeholder="Select Country" options={areaCodes} />
        </div>
        <NativeGroup>
          <div role="radiogroup" aria-label="Other numbers">
            {others.map(({ id, number, area }) => (
              // biome-ignore lint/a11y/useSemanticElements: a row is a button that reports itself as one of several
              <button
                key={id}
                type="button"
                role="radio"
                aria-checked={id === chosen}
                onClick={() => setChosen(id)}
                className={cn(NATIVE_LIST_ROW_CLASS, 'tabular-nums', id === chosen && 'bg-accent')}
              >
                <span
                  className={cn(
                    'flex size-4 items-center justify-center rounded-full border border-input',
                    id === chosen && 'border-primary bg-primary text-primary-foreground',
                  )}
                >
                  {id === chosen && <Check className="size-3" />}
                </span>
                <span className="flex-1">{number}</span>
                <span aria-hidden className="flex gap-1.5 text-muted-foreground [&_svg]:size-3.5">
                  <Phone />
                  <MessageSquare />
                  <Voicemail />
                </span>
                <span className="text-xs text-muted-foreground">{area}</span>
              </button>
            ))}
          </div>
        </NativeGroup>
        <div className="grid grid-cols-2 gap-3">
          <Button variant="outline" onClick={() => void navigate(-1)}>
            Back
          </Button>
          <Button onClick={() => void navigate('/calls')}>Submit</Button>
        </div>
      </div>
    </PlainFrame>
  )
}
