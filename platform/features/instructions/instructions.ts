import { randomUUID } from 'node:crypto';

import type { FileRecord } from '../../../src/protocol/files.ts';
import type {
  CourseWithLesson,
  EditedInstruction,
  Instruction,
  InstructionStep,
} from '../../../src/protocol/instructions.ts';
import type { TeamRecord } from '../../../src/protocol/user.ts';
import { events } from '../../../src/shared/events.ts';
import { filesOf } from '../../../src/shared/rules/instructionFiles.ts';
import { isSame } from '../../../src/shared/rules/versions.ts';
import type { Platform } from '../../core/platform.ts';
import type { StoredUser } from '../../core/records.ts';
import { hasFeature } from '../../core/request.ts';
import { createFileAccess } from '../files/fileAccess.ts';
import { createFileStore } from '../files/fileStore.ts';
import { createFormerFiles } from '../files/formerFiles.ts';
import { openInstructions, type InstructionHead, type StoredInstruction } from './table.ts';

/** What other features hear about an instruction, each time with its id. */
interface InstructionNews {
  changed: string;
  deleted: string;
}

type ReadRule = (instruction: InstructionHead, user: StoredUser) => boolean;

/** Uploaded for an instruction. No other file goes with one, whatever ids it names. */
export const isInstructionFile = ({ metadata = {} }: FileRecord) => 'instructionId' in metadata;

export const has = (
  { creator, sharedWithUsers, sharedWithTeams }: InstructionHead,
  { _id, teams }: StoredUser,
) => creator === _id || sharedWithUsers.includes(_id) || teams.some((team) => sharedWithTeams.includes(team));

const isInTeamOf = ({ teams }: StoredUser, user?: StoredUser) =>
  user !== undefined && user.teams.some((team) => teams.includes(team));

/** Answers are recorded by a step's `_id`, so it lasts as long as the step. */
const withIds = (steps: InstructionStep[], before: InstructionStep[] = []) =>
  steps.map((step) => ({ ...step, _id: before.find(({ id }) => id === step.id)?._id ?? randomUUID() }));

/** An empty text may be stored, or left out. */
const withoutBlanks = (steps: StoredInstruction['steps']): unknown =>
  JSON.parse(JSON.stringify(steps, (_, part) => (part === '' ? undefined : part)));

/** The stored instructions, for their routes and for the features that build on them. */
export function createInstructions({ records, service }: Pick<Platform, 'records' | 'service'>) {
  const { heads, read, ...table } = openInstructions(records);
  const fileStore = service(createFileStore);
  const access = service(createFileAccess);
  const formerFiles = service(createFormerFiles);
  const news = events<InstructionNews>();
  const readRules: ReadRule[] = [has];
  const progressChecks: ((id: string) => boolean)[] = [];
  const lessonFinders: ((id: string) => CourseWithLesson[])[] = [];

  const isTrainer = (user: StoredUser) => hasFeature(records, user, 'TRAINING_CARE');
  const coursesWith = (id: string) => lessonFinders.flatMap((find) => find(id));
  const namedFiles = () => new Set(heads.all().flatMap(({ files }) => files));

  access.keep({
    holds: isInstructionFile,
    // Its id is known only to those who read an instruction that names it.
    mayRead: () => true,
    mayDelete: ({ _id }, { role }) => role === 'expert' && !namedFiles().has(_id),
  });

  function checkFiles(edited: EditedInstruction, author: string, before?: string[]) {
    const ids = filesOf(edited).map(({ id }) => id);
    access.checkNames({ author, ids, before, isMeant: isInstructionFile });
  }

  /** People share with their teams. Whoever names others would be told who these are. */
  const sharedBy = (editor: StoredUser, ids: string[], before: string[] = []) =>
    ids.filter((id) => before.includes(id) || isInTeamOf(editor, records.users.get(id)));

  function write(instruction: StoredInstruction) {
    const named = () => heads.get(instruction._id)?.files ?? [];
    const before = named();
    records.together(() => table.write(instruction));
    formerFiles.follow(before, named());
    return instruction;
  }

  /** The instruction as runs get it. */
  const describe = ({ creator, ...instruction }: StoredInstruction): Instruction => ({
    ...instruction,
    creator: { _id: creator, name: records.users.get(creator)?.name ?? '' },
  });

  return {
    on: news.on,
    head: (id: string) => heads.get(id),
    heads: () => heads.all(),
    read,
    describe,
    /** The instruction as lists get it: without the steps' texts, whose pictures would weigh megabytes. */
    outline(head: InstructionHead): Instruction {
      const instruction = describe(read(head));
      return { ...instruction, steps: instruction.steps.map((step) => ({ ...step, content: {} })) };
    },

    /** Lets people read an instruction that they don't have. */
    openTo: (rule: ReadRule) => void readRules.push(rule),
    mayRead: (head: InstructionHead, user: StoredUser) => readRules.some((rule) => rule(head, user)),
    /**
     * Lets a feature say whether people are in the middle of an instruction, and would have to start again if it
     * changed.
     */
    checkProgressBy: (check: (id: string) => boolean) => void progressChecks.push(check),
    isInProgress: (id: string) => progressChecks.some((check) => check(id)),
    /** Lets a feature name the courses that have an instruction as a lesson. */
    findLessonsBy: (find: (id: string) => CourseWithLesson[]) => void lessonFinders.push(find),
    coursesWith,
    isTrainer,
    /** Experts may make courses, too. Only trainers see to those that there are. */
    mayMakeCourses: (user: StoredUser) =>
      isTrainer(user) || (user.role === 'expert' && hasFeature(records, user, 'TRAINING')),
    /** People make lessons of what they have; trainers also go on with what is a lesson already. */
    mayTeach: (head: InstructionHead, user: StoredUser) =>
      has(head, user) || (isTrainer(user) && coursesWith(head._id).length > 0),
    /** Those of the people whom no list of the editor's teams shows: they are in other teams, or deactivated. */
    strangersTo: (editor: StoredUser, ids: string[]): TeamRecord['user'] =>
      ids
        .flatMap((id) => records.users.get(id) ?? [])
        .filter((user) => user.inactiveSince || !isInTeamOf(editor, user))
        .map(({ _id, name, email }) => ({ _id, name, email })),
    sharedBy,
    setProductReferences(id: string, productReferences: InstructionHead['productReferences']) {
      const head = heads.get(id);
      if (head) heads.save({ ...head, productReferences });
    },

    add(edited: EditedInstruction, author: StoredUser) {
      const { _id: creator } = author;
      checkFiles(edited, creator);
      return write({
        ...edited,
        sharedWithUsers: sharedBy(author, edited.sharedWithUsers),
        steps: withIds(edited.steps),
        _id: randomUUID(),
        creator,
        date: new Date().toISOString(),
        productReferences: [],
      });
    },
    change(head: InstructionHead, edited: EditedInstruction, editor: StoredUser) {
      checkFiles(edited, editor._id, head.files);
      const before = read(head);
      const shared = editor._id === head.creator ? edited : before;
      const sharedWithUsers = sharedBy(editor, shared.sharedWithUsers, before.sharedWithUsers);
      const { sharedWithTeams } = shared;
      const steps = withIds(edited.steps, before.steps);
      const after = write({ ...before, ...edited, sharedWithUsers, sharedWithTeams, steps });
      // A new title or one more reader resets nobody's progress.
      if (!isSame(withoutBlanks(after.steps), withoutBlanks(before.steps))) news.send('changed', head._id);
    },
    async remove({ _id, files }: InstructionHead) {
      records.together(() => table.remove(_id));
      news.send('deleted', _id);
      const stillNamed = namedFiles();
      const own = files.flatMap((id) => fileStore.get(id) ?? []).filter(isInstructionFile);
      formerFiles.follow(files, []);
      for (const file of own) if (!stillNamed.has(file._id)) await formerFiles.remove(file._id);
    },
  };
}
