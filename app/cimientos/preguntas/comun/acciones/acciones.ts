// Todas las acciones que preguntan antes con los datos de quien las pide.
import { deLaAuditoria } from './auditoria.ts';
import { delCliente } from './cliente.ts';
import { deLaCompu } from './compu.ts';
import { aDistancia } from './distancia.ts';
import { deLosPapeles } from './papeles.ts';
import { deLasPersonas } from './personas.ts';
import { deLasRespuestas } from './respuestas.ts';

export const HACE = {
  ...deLaAuditoria,
  ...deLosPapeles,
  ...deLasRespuestas,
  ...delCliente,
  ...aDistancia,
  ...deLasPersonas,
  ...deLaCompu,
};
