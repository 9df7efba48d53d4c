import type { CallInformation, ServiceInvitation } from '../../../../protocol/calls.ts';
import type { RemoteServiceConfig } from '../../../../protocol/connection.ts';
import { isEmailAddress, readPhoneNumber } from '../../../../shared/patterns/addresses.ts';

type Config = RemoteServiceConfig | null;

export type Field = keyof CallInformation;

const FIELDS: Field[] = ['tags', 'title', 'description'];

/** The ways to invite somebody, in the order in which the field names them. */
export const CHANNELS = {
  phone: { name: 'sms', icon: 'phone' },
  contacts: { name: 'contact', icon: 'person' },
  email: { name: 'email', icon: 'mail' },
} as const;

export const isChannelOn = (config: Config, type: ServiceInvitation['type']) =>
  config?.invite_via?.[CHANNELS[type]?.name] === true;

export const channelsOf = (config: Config) =>
  Object.values(CHANNELS)
    .map(({ name }) => name)
    .filter((name) => config?.invite_via?.[name]);

export const offeredFields = (config: Config) => FIELDS.filter((field) => config?.ref_data?.[field]?.enabled);

export const requiredFields = (config: Config) =>
  offeredFields(config).filter((field) => config?.ref_data?.[field]?.required);

const isFilled = (information: CallInformation, field: Field) => String(information[field]).trim() !== '';

/** The first required field that is empty. */
export const missingField = (config: Config, information: CallInformation) =>
  requiredFields(config).find((field) => !isFilled(information, field));

/** What stands open before anybody has pressed anything. */
export const firstExpanded = (config: Config, information: CallInformation) =>
  offeredFields(config).filter(
    (field) => isFilled(information, field) || requiredFields(config).includes(field),
  );

/** Null for a text that invites nobody. Contacts can't be typed: they come from the suggestions. */
export function parseInvitation(typed: string, config: Config): ServiceInvitation | null {
  // Phone keyboards end a completed word with a blank.
  const text = typed.trim();
  if (isChannelOn(config, 'email') && isEmailAddress(text)) return { type: 'email', value: text };
  const number = isChannelOn(config, 'phone') && readPhoneNumber(text);
  return number ? { type: 'phone', value: number } : null;
}

export const nameOf = ({ type, value }: ServiceInvitation) => (type === 'contacts' ? value.name : value);

export const addressOf = ({ type, value }: ServiceInvitation) => (type === 'contacts' ? value.email : value);

export const isAlreadyInvited = (invitation: ServiceInvitation, invited: readonly ServiceInvitation[]) =>
  invited.some((other) => addressOf(other) === addressOf(invitation));

export const withInvitation = (invited: ServiceInvitation[], invitation: ServiceInvitation) =>
  isAlreadyInvited(invitation, invited) ? invited : [...invited, invitation];

const NAME = /^\p{L}(?:[\p{L}\p{M}]|['’,. -][\p{L} ])*$/u;

/** What to look for among the contacts: nothing, unless it is a name or a whole address. */
export function searchOf(typed: string): string {
  const text = typed.trim();
  return NAME.test(text) || isEmailAddress(text) ? text : '';
}

/**
 * The person whom the Enter key invites: the one contact that this very text found, or else the address or number in
 * it.
 */
export function enteredInvitation(
  typed: string,
  found: { contacts: readonly ServiceInvitation[]; search: string },
  config: Config,
): ServiceInvitation | null {
  const [contact, another] = found.search === typed.trim() ? found.contacts : [];
  return contact && !another ? contact : parseInvitation(typed, config);
}
