/*
 * Wraps `Input` as a controlled search field: typing and clearing both go through `onChange`,
 * clearing with an empty string, and the caller's `value` decides what is shown.
 */
import { Search } from 'lucide-react'
import type { ReactNode } from 'react'
import { Input } from './Input'

interface SearchInputProps {
  /** Says what is searched. Also used as the placeholder. */
  label: string
  value: string
  onChange: (value: string) => void
  icon?: ReactNode
}

export const SearchInput = ({ label, value, onChange, icon }: SearchInputProps) => (
  <Input
    role="searchbox"
    inputMode="search"
    enterKeyHint="search"
    icon={icon ?? <Search size={18} aria-hidden="true" />}
    aria-label={label}
    placeholder={label}
    value={value}
    onChange={(event) => onChange(event.target.value)}
    onClear={() => onChange('')}
  />
)
