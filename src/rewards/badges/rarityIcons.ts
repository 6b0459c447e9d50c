import { Award, Crown, Gem, type LucideIcon, Medal } from 'lucide-react'
import type { Rarity } from '#/core/rules/badges'

export const BADGE_RARITY_ICONS: Record<Rarity, LucideIcon> = { common: Medal, rare: Award, epic: Gem, legend: Crown }
