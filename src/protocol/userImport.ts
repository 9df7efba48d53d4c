interface ImportedPerson {
  name?: string;
  email?: string;
  teamName?: string;
}

export interface ImportedUser {
  status: 'fulfilled' | 'rejected';
  value?: { user: ImportedPerson };
  reason?: {
    user?: ImportedPerson;
    errorCode?: string;
    error?: { errors?: Record<string, { message: string }>; errorCode?: string };
  };
}

export interface ImportedTeam {
  team?: { name: string } | string;
  errorCode?: string;
  error?: string;
}

/** How each row and each team of an import fared. */
export interface UserImportResult {
  users?: ImportedUser[];
  teams?: ImportedTeam[];
}

declare module './contract.ts' {
  interface Rest {
    /** The form has `file`, `registrationMail` and `includeQRCode`. A text tells why the whole file was refused. */
    'POST /api/users/import': { body: FormData; answer: UserImportResult | string };
  }
}
