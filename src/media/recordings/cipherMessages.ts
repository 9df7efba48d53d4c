export type CipherTask = { key: string } & ({ slice: Blob } | { ciphertext: string; type: string });

export type CipherAnswer<Result> = { result: Result } | { failure: string };
