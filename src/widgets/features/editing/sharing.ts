interface Shared {
  sharedWithUsers: string[];
  sharedWithTeams: string[];
}

export interface SharingChange {
  type: 'team' | 'user';
  id: string;
}

/** Shares a record with somebody, or no longer. */
export function toggleSharing(record: Shared, { type, id }: SharingChange): Partial<Shared> {
  const field = type === 'team' ? 'sharedWithTeams' : 'sharedWithUsers';
  const ids = record[field];
  return { [field]: ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id] };
}
