import { randomUUID } from 'node:crypto';

import {
  FIELD_TYPES,
  REFERENCES,
  RELATIONS,
  type CustomField,
  type FieldOptions,
  type FieldType,
} from '../../../src/protocol/customFields.ts';
import { Instead, type ApiFamily } from '../../core/api.ts';
import { checkedText, demand } from '../../core/checks.ts';
import { fieldsOf } from '../../core/fieldsOf.ts';
import { administrator, found } from '../../core/request.ts';
import type { Shaped } from '../../core/shape.ts';
import { isLost } from './fieldValues.ts';
import { openFields, openMachines, openMachineTypes } from './tables.ts';

const FIELD = { type: 'text', required: 'flag', for: ['text'] } as const;

const known = <Name extends string>(names: readonly Name[], name: unknown) =>
  names.find((one) => one === name);

function checkedOptions(type: FieldType, options: unknown): FieldOptions {
  const { minValue = null, maxValue = null, reference, multipleValues } = fieldsOf(options);
  const isBound = (value: unknown): value is string | number | null =>
    value === null ||
    value === '' ||
    (type === 'number' && typeof value === 'number') ||
    (type === 'date' && typeof value === 'string' && !Number.isNaN(Date.parse(value)));
  demand(isBound(minValue) && isBound(maxValue));
  if (type !== 'reference') return { minValue, maxValue };
  const target = known(REFERENCES, reference);
  demand(target);
  return { minValue, maxValue, reference: target, multipleValues: multipleValues === true };
}

function checkedField(sent: Shaped<typeof FIELD>): Omit<CustomField, '_id'> {
  const type = known(FIELD_TYPES, sent.type);
  const relations = RELATIONS.filter((name) => sent.for?.includes(name));
  const { name, options } = fieldsOf(sent);
  const names = checkedText(name);
  demand(type && relations.length > 0 && names.en);
  return {
    type,
    required: sent.required === true,
    name: names,
    options: checkedOptions(type, options),
    for: relations,
  };
}

/** The fields that administrators define for machines and other records. */
export const customFields: ApiFamily = (route, platform) => {
  const table = openFields(platform.records);
  const types = openMachineTypes(platform.records);
  const machines = openMachines(platform.records);

  /** Whether machines that show the field would lose what they hold in it. */
  const isHeld = (before: CustomField, after: Pick<CustomField, 'type'>) =>
    machines.all().some(({ type, fields }) => {
      const isShown = types.get(type)?.fields.includes(before._id) ?? true;
      const value = fields.find(({ field }) => field === before._id)?.value;
      return isShown && isLost(value, before, after);
    });

  route('GET /api/newCustomFields', (c) => {
    administrator(c, platform);
    return table.all();
  });

  route('GET /api/newCustomFields/type/machines', (c) => {
    administrator(c, platform);
    return table.all().filter((field) => field.for.includes('machines'));
  });

  route('POST /api/newCustomFields', { who: administrator, body: FIELD }, (_, { body }) =>
    table.save({ _id: randomUUID(), ...checkedField(body) }),
  );

  route('PUT /api/newCustomFields/:id', { who: administrator, body: FIELD }, (c, { body }) => {
    const field = checkedField(body);
    const before = found(table.get(c.req.param('id')));
    if (isHeld(before, field)) {
      const type = { path: 'type', message: 'TYPE_IN_USE' };
      return new Instead(c.json({ errors: { type } }, 422));
    }
    return table.save({ _id: before._id, ...field });
  });

  // Types and machines name fields by their ids, and leave out those that are gone.
  route('DELETE /api/newCustomFields/:id', (c) => {
    administrator(c, platform);
    table.remove(found(table.get(c.req.param('id')))._id);
  });
};
