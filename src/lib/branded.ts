/** An id of one kind. Plain numbers are accepted, but no ids of another kind, so that a person can't be mistaken for a conversation. */
export type Branded<Kind extends string> = number & { readonly kind?: Kind }
