import assert from 'node:assert/strict';
import { renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import test from 'node:test';
import { deLaCopia } from '../../../agenda/ahora/comun/renglones.ts';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import type { WhoAmI } from '../../../cimientos/nube/comun/registros.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { copiasDe } from '../../copias/comun/de_esa.ts';
import type { CopyEntry, CopyListing } from '../../copias/comun/registros.ts';
import type { RegistroDeCopia } from '../comun/registros.ts';
import { crearAbrir } from './abrir.ts';
import { avance, copia } from './de-prueba.ts';
import { crearVisitas } from './visitas.ts';

const HORA = 3_600_000;
const yo = {
  rol: 'socio',
  personaId: 'p1',
  nombre: 'Laura',
  titular: true,
  sinNube: false,
  porOmision: false,
} as WhoAmI;

/** El despacho visto desde una compu: la carpeta de las copias, la lista que se bajó y el reloj. */
function compu() {
  const [vistas, datos] = [carpetaPasajera(), carpetaPasajera()];
  const lista: CopyListing = { vistas: [] };
  const aqui = {
    vistas,
    lista,
    hora: Date.UTC(2026, 10, 6, 18),
    enfrente: true,
    bajadas: 0,
    juntas: false,
    bajo: true,
    alBajar: async () => {},
    mostradas: [] as RegistroDeCopia[],
    quitadas: 0,
    aperturas: [] as unknown[],
  };
  const dejar = (
    quien: string,
    papeles: object[],
    pendientes: object[] = [],
    legajo = {},
  ): void => {
    const carpeta = copia(
      {
        '_control/avance.json': avance(papeles, [], legajo),
        '_control/pendientes.json': { pendientes },
      },
      { carpeta: join(vistas, quien) },
    );
    const hora = new Date(aqui.hora).toISOString();
    const fila = { empresa: 'e', ejercicio: '2026', compu: quien, hora, carpeta };
    const demas = lista.vistas!.filter(una => una.compu !== quien);
    lista.vistas = [...demas, { ...fila, persona: quien, porque: 'firma' } as CopyEntry];
  };
  const abrir = () =>
    crearAbrir({
      puerta,
      sigueSiendoSocio: () => true,
      yo: () => yo,
      entreCompus: () => true,
      decisiones: () => [],
      copias: {
        carpeta: () => vistas,
        juntas: () => aqui.juntas,
        ultima: () => (aqui.bajo ? lista : null),
        copiasDe: cual => copiasDe(lista.vistas!, cual),
        todas: () => lista.vistas!,
        async bajarVistas() {
          aqui.bajadas += 1;
          await aqui.alBajar();
          aqui.bajo = true;
          return lista;
        },
      },
      visitas: crearVisitas({ datos, ahora: () => aqui.hora }),
      mientrasFoto: null,
      estaEnfrente: async () => aqui.enfrente,
      ahora: () => aqui.hora,
      anotarApertura: cual => aqui.aperturas.push(cual),
      mostrar: suya => aqui.mostradas.push(suya),
      quitar: () => (aqui.quitadas += 1),
    });
  return { aqui, dejar, abrir };
}
const papel = (nombre: string, estado: string) => ({ rubro: '500', nombre, estado });
const CUAL = { empresa: 'e', ejercicio: '2026', compu: 'ana' };

test('al volver horas después dice qué cambió, hasta «Entendido»', async () => {
  const { aqui, dejar, abrir } = compu();
  dejar('ana', [papel('Bancos', 'elaborando'), papel('Caja', 'revisado')]);
  let { respuestas, volverAMostrar } = abrir();
  const partes = async () =>
    (await respuestas.abrirVista(CUAL))?.mientras?.partes.map(una => una.texto) ?? null;

  assert.equal(await partes(), null, 'la primera visita no tiene con qué compararse');
  dejar('ana', [papel('Bancos', 'listo'), papel('Caja', 'revisado')]);
  aqui.hora += 2 * HORA;
  assert.equal(await partes(), null);
  const pendiente = (id: string, quien: string) => ({
    id,
    ejercicio: '2026',
    estado: 'abierta',
    fundamento: { cita: 'La revisión del papel', por_que: `${quien} lo revisó a distancia.` },
  });
  const notas = [pendiente('P1', 'Laura'), pendiente('P2', 'Luis')];
  const conUnaFirma = { ...papel('Ingresos', 'listo'), primera_firma: { quien: 'Ana' } };
  dejar('ana', [papel('Bancos', 'revisado'), papel('Caja', 'revisado'), conUnaFirma], notas);
  // Con la ventana abierta y nadie enfrente, la copia se pone al día y su visita no.
  aqui.enfrente = false;
  aqui.hora += 4 * HORA;
  await volverAMostrar();
  assert.equal(aqui.mostradas.at(-1)?.avance?.papeles[0]?.estado, 'revisado');
  aqui.enfrente = true;
  ({ respuestas, volverAMostrar } = abrir());
  // Lo que ella misma anotó no es nuevo para ella.
  const delSocio = '1 ya lo aprobó el equipo: espera al socio que firma';
  const cambio = [delSocio, '1 pendiente nuevo', '1 ya lo aprobó el equipo'];
  assert.deepEqual(await partes(), cambio);
  respuestas.cerrarVista();
  assert.deepEqual(await partes(), cambio);
  await respuestas.copiaEntendida(CUAL);
  assert.equal(await partes(), null);
  assert.deepEqual(aqui.aperturas.at(-1), { empresa: 'e', compu: 'ana' });
  // El que se quedó sin aprobar al cerrarse el legajo ya no le espera.
  dejar('ana', [papel('Ventas', 'listo')], [], { cerrado: '2026-11-06' });
  aqui.hora += 4 * HORA;
  respuestas.cerrarVista();
  assert.deepEqual(await partes(), ['1 papel pasó su revisión']);
});

test('a quien la firma no le espera lo que todavía espera la prueba del cliente', async () => {
  const { aqui, dejar, abrir } = compu();
  dejar('ana', []);
  const { respuestas } = abrir();
  await respuestas.abrirVista(CUAL);
  const socio = [false, true].map((esperaPrueba, i) => ({
    id: `C${i}`,
    espera: true,
    esperaPrueba,
    renglones: [],
  }));
  const nuevo = {
    '_control/alta.json': { socio_firma: { persona_id: 'p1', nombre: 'Laura' } },
    'calculado/correcciones.json': { socio },
  };
  copia(nuevo, { carpeta: join(aqui.vistas, 'ana') });
  aqui.hora += 4 * HORA;
  const { mientras } = (await respuestas.abrirVista(CUAL))!;
  assert.deepEqual(
    mientras?.partes.map(({ texto }) => texto),
    ['1 cosa espera que la autorices'],
  );
});

test('la copia de ayer, mientras llega la de hoy, no da por visto lo de la noche', async () => {
  const { aqui, dejar, abrir } = compu();
  dejar('ana', [papel('Bancos', 'elaborando')]);
  const { respuestas, volverAMostrar } = abrir();
  const enUnMinuto = async () => {
    aqui.hora += 60_000;
    await volverAMostrar();
    return aqui.mostradas.at(-1)?.mientras?.partes.map(una => una.texto) ?? null;
  };
  await respuestas.abrirVista(CUAL);
  aqui.hora += 14 * HORA;
  await respuestas.abrirVista(CUAL);
  aqui.lista.sin_red = true;
  assert.equal(await enUnMinuto(), null);
  aqui.lista.sin_red = false;
  dejar('ana', [papel('Bancos', 'listo')]);
  assert.deepEqual(await enUnMinuto(), ['1 papel nuevo para que lo revises']);

  // Si la de hoy no trae nada, lo que pase después ya es con la persona enfrente.
  await respuestas.copiaEntendida(CUAL);
  aqui.hora += 14 * HORA;
  await enUnMinuto();
  dejar('ana', [papel('Bancos', 'revisado')]);
  assert.equal(await enUnMinuto(), null);
});

test('la copia de ayer no dice que la nube no contesta: la de hoy se enseña en cuanto llega', async () => {
  const { aqui, dejar, abrir } = compu();
  dejar('ana', [papel('Bancos', 'elaborando')]);
  Object.assign(aqui.lista, { sin_red: true, viene: true });
  let llegar = () => {};
  aqui.alBajar = () => new Promise(listo => (llegar = listo));
  const { soloVer } = (await abrir().respuestas.abrirVista(CUAL))!;
  assert.doesNotMatch(soloVer.texto, /no contesta/);
  assert.equal(deLaCopia(soloVer).pasa, 'Trayendo lo de hoy');

  Object.assign(aqui.lista, { sin_red: false, viene: false });
  llegar();
  while (aqui.mostradas.length === 0) await new Promise(setImmediate);
  assert.equal(aqui.mostradas[0]!.soloVer.viene, undefined);
});

test('de la que llevan dos compus se cuenta lo mismo, y una vez, abra la copia de cualquiera', async () => {
  const { aqui, dejar, abrir } = compu();
  aqui.juntas = true;
  const p1 = { id: 'P1', ejercicio: '2026', estado: 'abierta', titulo: 'De Luis' };
  const caja = papel('Caja', 'revisado');
  const deLuis = (pendientes: object[]) => {
    dejar('luis', [caja], pendientes);
    const suya = { tipo: 'papel', de: 'Caja (500)', derivado: { forma: '0.0.12' } };
    const legajo = JSON.stringify({ 2026: [suya] });
    writeFileSync(join(aqui.vistas, 'luis', '_control', 'legajo.json'), legajo);
  };
  dejar('ana', [papel('Bancos', 'elaborando')]);
  deLuis([p1]);
  const { respuestas } = abrir();
  const partes = async (compu: string) =>
    (await respuestas.abrirVista({ ...CUAL, compu }))?.mientras?.partes.map(una => una.texto);
  await partes('ana');
  aqui.hora += 14 * HORA;
  dejar('ana', [papel('Bancos', 'listo')]);
  deLuis([p1, { ...p1, id: 'P2' }]);
  // Su renglón abre la más nueva, que puede ser cualquiera.
  for (const compu of ['ana', 'luis'])
    assert.deepEqual(await partes(compu), [
      '1 papel nuevo para que lo revises',
      '1 pendiente nuevo',
    ]);
  await respuestas.copiaEntendida({ ...CUAL, compu: 'luis' });
  assert.equal(await partes('ana'), undefined);
});

test('una copia que tardó en llegar no se abre si la persona ya se fue', async () => {
  const { aqui, dejar, abrir } = compu();
  dejar('ana', []);
  aqui.bajo = false;
  const { respuestas, volverAMostrar } = abrir();
  let llega = () => {};
  aqui.alBajar = () => new Promise(listo => (llega = listo));
  const abriendo = respuestas.abrirVista(CUAL);
  await respuestas.cerrarVista();
  llega();
  assert.equal(await abriendo, null);
  await volverAMostrar();
  assert.deepEqual([aqui.bajadas, aqui.mostradas], [1, []], 'nadie la ve: no se sigue bajando');
});

test('la que ya no se puede ver sale de la pantalla; si sólo falló la nube, se queda', async () => {
  const { aqui, dejar, abrir } = compu();
  dejar('ana', []);
  const { respuestas, volverAMostrar } = abrir();
  await respuestas.abrirVista(CUAL);
  Object.assign(aqui.lista, { vistas: [], error: 'No se pudieron traer las copias.' });
  await volverAMostrar();
  assert.equal(aqui.quitadas, 0);
  aqui.lista.sin_acceso = true;
  await volverAMostrar();
  await volverAMostrar();
  assert.deepEqual([aqui.quitadas, aqui.mostradas.length, aqui.bajadas], [1, 0, 2]);
});

test('la que un momento no se deja leer se queda; si la auditoría pasó a otra compu, se sigue la suya', async () => {
  const { aqui, dejar, abrir } = compu();
  dejar('ana', []);
  dejar('luis', []);
  const { respuestas, volverAMostrar } = abrir();
  await respuestas.abrirVista(CUAL);
  const encabezado = join(aqui.vistas, 'ana', 'VISTA.json');
  renameSync(encabezado, `${encabezado}.nueva`);
  await volverAMostrar();
  assert.deepEqual([aqui.quitadas, aqui.mostradas.length], [0, 0]);
  renameSync(`${encabezado}.nueva`, encabezado);
  await volverAMostrar();
  assert.equal(aqui.mostradas.at(-1)?.soloVer.compu, 'ana');

  aqui.lista.vistas = aqui.lista.vistas!.filter(una => una.compu !== 'ana');
  await volverAMostrar();
  await volverAMostrar();
  assert.deepEqual([aqui.quitadas, aqui.mostradas.at(-1)?.soloVer.compu], [0, 'luis']);
  const aperturas = ['ana', 'luis'].map(compu => ({ empresa: 'e', compu }));
  assert.deepEqual(aqui.aperturas, aperturas);
});

test('a la que se ve le quitaron el acceso: se sigue en la de quien sigue la auditoría, en cuanto la hay', async () => {
  const { aqui, dejar, abrir } = compu();
  aqui.juntas = true;
  dejar('ana', []);
  const { respuestas, volverAMostrar } = abrir();
  await respuestas.abrirVista(CUAL);
  const seVe = async () => {
    await volverAMostrar();
    const { compu, quitada, texto } = aqui.mostradas.at(-1)!.soloVer;
    return [compu, quitada, texto.split(' · ')[0]];
  };
  Object.assign(aqui.lista.vistas![0]!, { quitada: '2026-11-06' });
  assert.deepEqual(await seVe(), ['ana', true, 'La lleva la compu de ana']);
  dejar('luis', []);
  assert.deepEqual(await seVe(), ['luis', undefined, 'La lleva la compu de luis']);
});

test('sólo se abre lo que está entre las copias', async () => {
  const { aqui, dejar, abrir } = compu();
  dejar('ana', []);
  aqui.lista.vistas![0]!.carpeta = copia({});
  assert.equal(await abrir().respuestas.abrirVista(CUAL), null);
});

test('lo que se decide va a la compu que lo tiene', async () => {
  const { aqui, dejar, abrir } = compu();
  dejar('ana', [papel('Bancos', 'listo'), papel('Caja', 'pendiente')]);
  dejar('luis', [papel('Bancos', 'pendiente'), papel('Caja', 'listo')]);
  const { copiaParaDecidir } = abrir();
  const aQuien = async (nombre: string, quien?: string) => {
    const objeto = { rubro: '500', papel: nombre };
    const d = { copia: CUAL, tipo: 'aprobar', objeto, ...(quien && { compu: quien }) } as const;
    return (await copiaParaDecidir(d))?.compu ?? null;
  };
  assert.equal(await aQuien('Caja'), 'ana', 'sin juntarlas, a la que se ve');
  const ya = { ...CUAL, compu: 'eva' };
  const platica = { tipo: 'platica_pendiente', objeto: { pendiente: 'P4' } } as const;
  assert.equal(await copiaParaDecidir({ copia: ya, ...platica }), null, 'su P4 no es el de Ana');
  aqui.juntas = true;
  assert.deepEqual(
    [await aQuien('Bancos'), await aQuien('Caja'), await aQuien('Otro')],
    ['ana', 'luis', 'ana'],
  );
  const deTodas = { copia: CUAL, tipo: 'asi_materialidad', objeto: {} } as const;
  aqui.lista.vistas!.find(una => una.compu === 'ana')!.hora = '2026-11-05T18:00:00.000Z';
  assert.equal(
    (await copiaParaDecidir(deTodas))?.compu,
    'luis',
    'la copia más nueva es la que lo dice',
  );
  const [ana] = aqui.lista.vistas!.filter(una => una.compu === 'ana');
  ana!.resumen = { avance: { papeles: 2 } };
  assert.equal((await copiaParaDecidir(deTodas))?.compu, 'ana', 'la de Luis apenas se une');
  assert.deepEqual([await aQuien('Bancos', 'luis'), await aQuien('Bancos', 'eva')], ['luis', null]);
  Object.assign(aqui.lista.vistas!.find(una => una.compu === 'luis')!, { quitada: '2026-11-06' });
  assert.equal(await aQuien('Caja'), 'ana', 'a una compu sin acceso ya no le llega');
});
