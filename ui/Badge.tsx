import { cva, type VariantProps } from 'class-variance-authority'
import { Slot } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from '@/core/cn'

const variants = cva(
  [
    'inline-flex w-fit shrink-0 items-center justify-center gap-1 overflow-hidden rounded-md border border-transparent px-2 py-0.5',
    'whitespace-nowrap text-xs font-medium outline-none transition-[color,background-color,box-shadow]',
    'focus-visible:ring-[3px] focus-visible:ring-ring/50 aria-invalid:border-destructive',
    '[&>svg]:pointer-events-none [&>svg]:size-3',
  ],
  {
    variants: {
      variant: {
        default: 'bg-primary text-primary-foreground [a&]:hover:bg-primary/90',
        secondary: 'bg-secondary text-secondary-foreground [a&]:hover:bg-secondary/90',
        destructive: 'bg-destructive text-white dark:bg-destructive/60 [a&]:hover:bg-destructive/90',
        outline: 'border-border text-foreground [a&]:hover:bg-accent [a&]:hover:text-accent-foreground',
      },
    },
    defaultVariants: { variant: 'default' },
  },
)

interface BadgeProps extends ComponentProps<'span'>, VariantProps<typeof variants> {
  asChild?: boolean
}

export function Badge({ variant, asChild = false, className, ...props }: BadgeProps) {
  const Root = asChild ? Slot.Root : 'span'
  return <Root data-slot="badge" className={cn(variants({ variant }), className)} {...props} />
}
