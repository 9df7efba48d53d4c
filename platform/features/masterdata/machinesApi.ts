import { randomUUID } from 'node:crypto';

import type { Machine, MachineType } from '../../../src/protocol/machines.ts';
import type { ApiFamily } from '../../core/api.ts';
import { demand } from '../../core/checks.ts';
import { fieldsOf, textOf } from '../../core/fieldsOf.ts';
import { administrator, found, isAdministrator, signedIn } from '../../core/request.ts';
import type { Shaped } from '../../core/shape.ts';
import { asAskedFor, holds, readValue } from './fieldValues.ts';
import { openFields, openMachines, openMachineTypes, type StoredMachine } from './tables.ts';

const TYPE = { name: 'text', description: 'text', fields: ['text'] } as const;
const MACHINE = { name: 'text', description: 'text', teams: ['text'], fields: [{ field: 'text' }] } as const;

export const machines: ApiFamily = (route, platform) => {
  const { records } = platform;
  const fields = openFields(records);
  const types = openMachineTypes(records);
  const table = openMachines(records);

  const readType = (type: MachineType): MachineType => ({
    ...type,
    fields: type.fields.filter((id) => fields.get(id)),
  });

  /** The machine with records in place of the ids, and with the fields that its type has now. */
  function readMachine({ type: typeId, ...machine }: StoredMachine): Machine {
    const type = types.get(typeId);
    const ids = type?.fields ?? machine.fields.map(({ field }) => field);
    return {
      ...machine,
      type: type ? readType(type) : null,
      teams: machine.teams.flatMap((id) => {
        const team = records.teams.get(id);
        return team ? [{ _id: id, name: team.name }] : [];
      }),
      fields: ids.flatMap((id) => {
        const field = fields.get(id);
        const value = machine.fields.find((entry) => entry.field === id)?.value;
        return field ? [{ field, value: readValue(field, value) }] : [];
      }),
    };
  }

  function checkedType({ name, description, fields: ids }: Shaped<typeof TYPE>): Omit<MachineType, '_id'> {
    demand(name && description && ids && ids.every((id) => fields.get(id)));
    return { name, description, fields: [...new Set(ids)] };
  }

  function checkedMachine(sent: Shaped<typeof MACHINE>): Omit<StoredMachine, '_id'> {
    const { name, description, teams, fields: entries } = sent;
    // Clients send the whole record of a type that nobody changed.
    const { type } = fieldsOf(sent);
    const typeId = textOf(type) || textOf(fieldsOf(type)._id);
    demand(name && description && types.get(typeId));
    demand(teams && teams.every((id) => records.teams.get(id)));
    return {
      name,
      description,
      type: typeId,
      teams,
      fields: (entries ?? []).map((entry) => {
        const field = fields.get(entry.field ?? '');
        const value = field && asAskedFor(field, fieldsOf(entry).value ?? null);
        demand(field && holds(field, value));
        return { field: field._id, value };
      }),
    };
  }

  route('GET /api/machineTypes', (c) => {
    administrator(c, platform);
    return types.all().map(readType);
  });

  route('POST /api/machineTypes', { who: administrator, body: TYPE }, (_, { body }) =>
    types.save({ _id: randomUUID(), ...checkedType(body) }),
  );

  route('PUT /api/machineTypes/:id', { who: administrator, body: TYPE }, (c, { body }) => {
    const type = checkedType(body);
    const { _id } = found(types.get(c.req.param('id')));
    return types.save({ _id, ...type });
  });

  route('DELETE /api/machineTypes/:id', (c) => {
    administrator(c, platform);
    types.remove(found(types.get(c.req.param('id')))._id);
  });

  route('GET /api/machines/', (c) => {
    const user = signedIn(c, platform);
    // Like a skill, a machine without a team is there for all, also when its last one was deleted.
    const isOwn = ({ teams }: Machine) =>
      teams.length === 0 || teams.some(({ _id }) => user.teams.includes(_id));
    const all = table.all().map(readMachine);
    return isAdministrator(user) ? all : all.filter(isOwn);
  });

  route('POST /api/machines', { who: administrator, body: MACHINE }, (_, { body }) =>
    readMachine(table.save({ _id: randomUUID(), ...checkedMachine(body) })),
  );

  route('PUT /api/machines/:id', { who: administrator, body: MACHINE }, (c, { body }) => {
    const machine = checkedMachine(body);
    const { _id } = found(table.get(c.req.param('id')));
    return readMachine(table.save({ _id, ...machine }));
  });

  route('DELETE /api/machines/:id', (c) => {
    administrator(c, platform);
    table.remove(found(table.get(c.req.param('id')))._id);
  });
};
