import { state } from '../../../shared/state.ts';

/** In ms. What another member opens so soon after a tool may have crossed with it. */
export const LONGEST_CROSSING = 3000;

/** A board, a document or a video that a member has opened for all. */
export interface OpenTool {
  /** The same at every member. */
  key: string;
  /** The opener's id; empty where the conference itself lists the tool, which goes first. */
  from: string;
  at: number;
}

/** The last one, while it is open here. */
export const createOpenTool = () => state<OpenTool | undefined>(undefined);

export const hasCrossed = (one: OpenTool, other: OpenTool): boolean =>
  one.from !== other.from && Math.abs(one.at - other.at) < LONGEST_CROSSING;

/** Of two tools that were opened at the same moment, everybody keeps that of the same member. */
export const goesFirst = (one: Pick<OpenTool, 'from'>, other: Pick<OpenTool, 'from'>): boolean =>
  one.from < other.from;
