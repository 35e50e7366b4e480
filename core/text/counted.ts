/** "1 number", "2 numbers"; with the words for several where they take more than an "s". */
export const counted = (count: number, word: string, words = `${word}s`) =>
  `${count} ${count === 1 ? word : words}`
