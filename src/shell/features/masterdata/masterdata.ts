import type { CustomField } from '../../../protocol/customFields.ts';
import type { MachineForm, MachineType } from '../../../protocol/machines.ts';
import type { NewSkill, Skill } from '../../../protocol/skills.ts';
import type { Shell } from '../../core/shell.ts';

/** What administrators keep for calls and users to refer to. Each call rejects with the server's refusal. */
export function createMasterdata({ http }: Pick<Shell, 'http'>) {
  return {
    getTeams: (signal?: AbortSignal) => http.call('GET /api/teams', { signal }),

    getSkills: (signal?: AbortSignal) => http.call('GET /api/customField/', { signal }),
    saveSkill: (skill: Skill | NewSkill) =>
      '_id' in skill
        ? http.call('PUT /api/customField/:id', { id: skill._id, body: skill })
        : http.call('POST /api/customField/', { body: skill }),
    deleteSkill: (id: string) => http.call('DELETE /api/customField/:id', { id }),

    getFields: (signal?: AbortSignal) => http.call('GET /api/newCustomFields', { signal }),
    getMachineFields: (signal?: AbortSignal) =>
      http.call('GET /api/newCustomFields/type/machines', { signal }),
    saveField: (field: CustomField | Omit<CustomField, '_id'>) =>
      '_id' in field
        ? http.call('PUT /api/newCustomFields/:id', { id: field._id, body: field })
        : http.call('POST /api/newCustomFields', { body: field }),
    deleteField: (id: string) => http.call('DELETE /api/newCustomFields/:id', { id }),

    getMachineTypes: (signal?: AbortSignal) => http.call('GET /api/machineTypes', { signal }),
    saveMachineType: (body: Omit<MachineType, '_id'>, id?: string) =>
      id
        ? http.call('PUT /api/machineTypes/:id', { id, body })
        : http.call('POST /api/machineTypes', { body }),
    deleteMachineType: (id: string) => http.call('DELETE /api/machineTypes/:id', { id }),

    getMachines: (signal?: AbortSignal) => http.call('GET /api/machines/', { signal }),
    saveMachine: (machine: MachineForm) =>
      machine._id
        ? http.call('PUT /api/machines/:id', { id: machine._id, body: machine })
        : http.call('POST /api/machines', { body: machine }),
    deleteMachine: (id: string) => http.call('DELETE /api/machines/:id', { id }),
  };
}
