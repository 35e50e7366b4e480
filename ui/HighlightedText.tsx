interface HighlightedTextProps {
  text: string
  /** What was searched for. */
  query: string
}

/** Marks every place where the text holds what was searched for. */
export function HighlightedText({ text, query }: HighlightedTextProps) {
  const wanted = query.trim()
  if (!wanted) return text
  return text.split(new RegExp(`(${RegExp.escape(wanted)})`, 'gi')).map((part, index) =>
    index % 2 === 0 ? (
      part
    ) : (
      <mark key={index} className="rounded-sm bg-highlight text-inherit">
        {part}
      </mark>
    ),
  )
}
