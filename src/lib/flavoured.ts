/** A number of one kind of thing. Any plain number serves, but none of another kind: nobody takes a person for a conversation. */
export type Flavoured<Kind extends string> = number & { readonly kind?: Kind }
