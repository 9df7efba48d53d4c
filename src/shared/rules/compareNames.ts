/** As people look for names in a list: upper and lower case are alike, and "Pump 2" stands before "Pump 10". */
export const { compare: compareNames } = new Intl.Collator(undefined, { sensitivity: 'base', numeric: true });
