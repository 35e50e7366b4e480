/** The rooms that each of the chat's routes shows, as the store lists them. */
export const listNameOf = {
  direct: 'directRooms',
  channels: 'channels',
  departments: 'departmentRooms',
} as const

export type ChatCategory = keyof typeof listNameOf

export const categoriesOf = (category?: ChatCategory) =>
  category ? [category] : (Object.keys(listNameOf) as ChatCategory[])
