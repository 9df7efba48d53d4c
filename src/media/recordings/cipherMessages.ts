export type CipherTask = { key: string } & ({ slice: Blob } | { ciphertexts: string[]; type: string });

export type CipherAnswer<Result> = { result: Result } | { failure: string };
