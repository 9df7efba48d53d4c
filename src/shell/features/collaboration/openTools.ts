import { state } from '../../../shared/state.ts';

/** In ms. If two members open tools within this time, neither may have known of the other's. */
export const LONGEST_CROSSING = 3000;

/** A board, a document or a video that a member has opened for all. */
export interface OpenTool {
  /** The tool's key, which is the same at every member. */
  key: string;
  /** The opener's id; empty where the conference itself lists the tool, which goes first. */
  from: string;
  at: number;
}

/** The tool that was opened last, while it is open here. */
export const createOpenTool = () => state<OpenTool | undefined>(undefined);

export const hasCrossed = (one: OpenTool, other: OpenTool): boolean =>
  one.from !== other.from && Math.abs(one.at - other.at) < LONGEST_CROSSING;

/**
 * Whether `one` stays when both were opened at the same moment. Everybody decides by the members' ids, and so keeps the
 * same one.
 */
export const goesFirst = (one: Pick<OpenTool, 'from'>, other: Pick<OpenTool, 'from'>): boolean =>
  one.from < other.from;
