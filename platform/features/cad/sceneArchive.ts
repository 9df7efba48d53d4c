/** The name of a part's geometry in a mesh archive, without its ending. */
export const entryOfPart = (number: number) => `part_${number}`;

/** The fixed lengths of a zip file's records. */
const [ENTRY_HEAD, LISTING, END] = [30, 46, 22];

/** One of our own mesh archives without some parts' geometry. Its entries are copied as they are, never unpacked. */
export function withoutParts(archive: Buffer, numbers: number[]) {
  const dropped = new Set(numbers.map((number) => `${entryOfPart(number)}.json`));
  const end = Buffer.from(archive.subarray(-END));
  const entries: Buffer[] = [];
  const listings: Buffer[] = [];
  let size = 0;
  for (let place = end.readUInt32LE(16); place < archive.length - END;) {
    const nameLength = archive.readUInt16LE(place + 28);
    const listing = Buffer.from(archive.subarray(place, place + LISTING + nameLength));
    place += listing.length;
    if (dropped.has(listing.toString('latin1', LISTING))) continue;
    const start = listing.readUInt32LE(42);
    const entry = archive.subarray(start, start + ENTRY_HEAD + nameLength + listing.readUInt32LE(20));
    listing.writeUInt32LE(size, 42);
    size += entry.length;
    entries.push(entry);
    listings.push(listing);
  }
  const directory = Buffer.concat(listings);
  end.writeUInt16LE(listings.length, 8);
  end.writeUInt16LE(listings.length, 10);
  end.writeUInt32LE(directory.length, 12);
  end.writeUInt32LE(size, 16);
  return Buffer.concat([...entries, directory, end]);
}
