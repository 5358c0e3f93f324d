// Un despacho nuevo: su titular, un socio, una encargada y un auxiliar, cada quien con su compu.
import { randomBytes } from 'node:crypto';
import type { Despacho, Fundado, Persona } from './datos.ts';
import { sinResponsables } from './despacho/calidad.ts';
import { darAcceso } from './despacho/invitaciones.ts';

export const TITULAR = 'nube.json';

const GENTE: Readonly<Record<string, Persona>> = {
  [TITULAR]: { id: 'titular', nombre: 'Rosa Peña', rol: 'socio', administra: true },
  'nube-socio.json': { id: 'p1', nombre: 'Julián Ortega', rol: 'socio', administra: false },
  'nube-encargada.json': { id: 'p2', nombre: 'Ana Solís', rol: 'encargado', administra: false },
  'nube-auxiliar.json': { id: 'p3', nombre: 'Luis Mora', rol: null, administra: false },
};

export function fundar(): Fundado {
  const despacho: Despacho = {
    nombre: 'Peña y Asociados',
    personas: Object.values(GENTE).map(persona => ({ ...persona })),
    accesos: {},
    invitaciones: {},
    compus: {},
    encargados: {},
    equipos: [],
    quienAbrio: [],
    responsables: sinResponsables(),
    politicas: { aprobar_planeacion: false, fijar_version: false, parametros: null, puntaje: {} },
    horas: null,
    tiempos: {},
    cobrado: {},
    costo: {},
    formacion: {},
    diagnosticos: [],
  };
  // La llave del despacho nace en la compu de su titular, y de ahí pasa a las demás.
  const llave = randomBytes(24).toString('base64url');
  const configuraciones = Object.fromEntries(
    Object.entries(GENTE).map(([archivo, persona]) => [
      archivo,
      {
        licencia: `${darAcceso(despacho, persona)}.${llave}`,
        compu: randomBytes(16).toString('hex'),
        persona: persona.nombre,
      },
    ]),
  );
  return { despacho, configuraciones };
}
