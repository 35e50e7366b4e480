/** A select that looks like text until the pointer or the focus comes. */
export const quietSelectClass =
  '-ml-2 h-7 max-w-full border-transparent bg-transparent px-2 text-ui hover:bg-foreground/6 [&>svg]:opacity-0 hover:[&>svg]:opacity-100 focus-visible:[&>svg]:opacity-100'
