/** Which chunks of a recording: from `first` up to `end`. */
export interface StoredChunks {
  id: string;
  first: number;
  end: number;
}

export interface DecryptionTask {
  key: string;
  ciphertexts: string[] | StoredChunks;
  type: string;
}

export type CipherTask = DecryptionTask | { key: string; slice: Blob };

export type CipherAnswer<Result> = { result: Result } | { failure: string };
