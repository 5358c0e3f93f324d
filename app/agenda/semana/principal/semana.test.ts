import assert from 'node:assert/strict';
import { test } from 'node:test';
import { auditoria } from '../../../casa/renderer/de-prueba.ts';
import type { WhoAmI } from '../../../cimientos/nube/comun/registros.ts';
import { comoTrabajo } from '../../../cimientos/puente/comun/trabajo.ts';
import { crearDeEstaCompu } from '../../agenda/principal/de_esta_compu.ts';
import type { Copia } from '../comun/fuentes.ts';
import type { WeekSheet } from '../comun/registros.ts';
import { crearSemana } from './crear.ts';

function armar() {
  let reloj = Date.parse('2026-11-09T18:00:00Z');
  const ahora = () => reloj;
  const estado = {
    prendida: true,
    corridas: 0,
    /** Lo que leyó cada corrida. */
    leidas: [] as string[],
    bajadas: 0,
    hayRed: true,
    enEquipo: false,
    lista: [
      auditoria('Alfa', '2026'),
      auditoria('Prueba', '2026', { prueba: true }),
      auditoria('Vieja', '2025', { cerrados: { 2025: '2026-04-01' } }),
    ],
    /** Null: el programa no contestó. */
    sinLeer: [] as string[] | null,
    yo: null as WhoAmI | null,
    vistas: [] as Copia[],
  };
  const listaAuditorias = async () => ({ actual: null, auditorias: estado.lista });
  const deEstaCompu = crearDeEstaCompu('semana.py', {
    ahora,
    listaAuditorias,
    contesta: async trabajo => trabajo !== '/casa/Muda',
    // Como en Windows: el programa la nombra con su ruta de Linux.
    carpetaAlcanzable: ruta => String(ruta).replace('/linux', '') as never,
    async programa(_, args) {
      const { sinLeer } = estado;
      estado.corridas += 1;
      estado.leidas.push(args.filter(una => una.startsWith('/')).join());
      if (sinLeer === null) return { codigo: 1, salida: 'Linux todavía no contesta.' };
      const firma = { revisar: ['Bancos'], informe: '2026-11-11' };
      const bloque = { ejercicio: '2026', firma, socio: { persona_id: 'p1', nombre: 'Julián' } };
      const auditorias = args
        .filter(una => una.startsWith('/'))
        .map(trabajo => ({
          trabajo: `/linux${trabajo}`,
          ...(sinLeer.includes(trabajo) ? { error: 'dañada' } : { empresa: 'Alfa', bloque }),
        }));
      return { codigo: 0, salida: `${JSON.stringify({ auditorias })}\n` };
    },
  });
  const { respuestas } = crearSemana({
    ahora,
    deEstaCompu,
    listaAuditorias,
    prendida: () => estado.prendida,
    yo: async () => estado.yo,
    laLlevanVarios: () => estado.enEquipo,
    async copias() {
      estado.bajadas += 1;
      if (!estado.hayRed) throw new Error('sin red');
      return { vistas: estado.vistas };
    },
  });
  return {
    adelantar: deEstaCompu.adelantar,
    estado,
    pasaUnaHora: () => {
      reloj += 3_600_000;
    },
    pedir: () => respuestas.semana({ forzar: true }) as Promise<WeekSheet>,
  };
}

test('sin las copias se ve lo de esta compu y se dice que falta lo demás; apagada, nada se lee', async () => {
  const { estado, pedir } = armar();
  estado.hayRed = false;
  const { auditorias, correo, secciones } = await pedir();
  assert.match(
    correo.cuerpo,
    /Todavía no llega lo de las auditorías de otras compus: falta aquí\./,
  );
  assert.equal(auditorias, 1);
  assert.deepEqual(secciones[0]!.cosas[0]!.abrir, { trabajo: comoTrabajo('/casa/Alfa', '2026') });
  estado.prendida = false;
  assert.deepEqual(await pedir(), { prendida: false });
  assert.deepEqual([estado.corridas, estado.bajadas], [1, 1]);
});

test('lo de cada auditoría se adelanta una vez al día, de una en una, y no estorba a quien entra a verlas', async () => {
  const { adelantar, estado, pasaUnaHora, pedir } = armar();
  estado.lista.push(auditoria('Muda', '2026'), auditoria('Beta', '2026'));
  const [, hoja] = await Promise.all([adelantar(), pedir()]);
  assert.equal(hoja.auditorias, 2);
  assert.deepEqual(estado.leidas.toSorted(), ['/casa/Alfa', '/casa/Alfa,/casa/Beta', '/casa/Beta']);
  await adelantar();
  assert.equal(estado.corridas, 3, 'ya se hizo hoy');
  for (let horas = 0; horas < 24; horas++) pasaUnaHora();
  await adelantar();
  assert.deepEqual(estado.leidas.slice(3), ['/casa/Alfa', '/casa/Beta']);
});

test('la de un legajo cerrado al que se le hace un cambio sigue pidiendo lo suyo', async () => {
  const { estado, pedir } = armar();
  const cerrada = { cerrados: { 2026: '2026-10-30' } };
  estado.lista = [auditoria('Alfa', '2026', cerrada)];
  assert.equal((await pedir()).auditorias, 0);
  estado.lista = [auditoria('Alfa', '2026', { ...cerrada, conCambio: { 2026: 1 } })];
  assert.equal((await pedir()).auditorias, 1);
});

test('quien hace papeles no los aprueba si la llevan varios, aunque la copia esté apagada', async () => {
  const { estado, pedir } = armar();
  const yo = { sinNube: false, personaId: 'p2', nombre: 'Luis', rol: null, titular: false };
  estado.yo = { ...yo, porOmision: false };
  const seRevisa = async () =>
    (await pedir()).secciones.some(una => una.cosas.some(({ tipo }) => tipo === 'revisar'));
  assert.equal(await seRevisa(), true);
  estado.enEquipo = true;
  assert.equal(await seRevisa(), false);
});

test('a quien la firmaba y ya no es socio no se le dice que la firme', async () => {
  const { estado, pedir } = armar();
  const firma = async (rol: WhoAmI['rol']) => {
    estado.yo = {
      sinNube: false,
      personaId: 'p1',
      nombre: 'Julián',
      rol,
      titular: true,
      porOmision: false,
    };
    return (await pedir()).secciones.some(una => una.cosas.some(({ tipo }) => tipo === 'informe'));
  };
  assert.deepEqual([await firma('socio'), await firma('encargado')], [true, false]);
  // La lleva otra compu: el titular las ve todas, y de ésta la nube le dice que la firma.
  estado.lista = [];
  const semana = {
    ejercicio: '2026',
    firma: { informe: '2026-11-11' },
    socio: { persona_id: 'p1' },
  };
  const copia = { empresa: 'h', ejercicio: '2026', compu: 'c', porque: 'firma' };
  estado.vistas = [{ ...copia, resumen: { semana } }];
  assert.deepEqual([await firma('socio'), await firma(null)], [true, false]);
});

test('lo que no se pudo leer se dice, también en el correo; nunca parece que no hay nada', async () => {
  const { estado, pasaUnaHora, pedir } = armar();
  estado.sinLeer = null;
  const sin = await pedir();
  assert.deepEqual([sin.auditorias, sin.sinBloque], [0, 1]);
  assert.equal(sin.nota, 'No se pudo leer lo de las auditorías de esta compu: falta aquí.');
  assert.match(sin.correo.cuerpo, /falta aquí/);
  estado.sinLeer = [];
  assert.equal((await pedir()).nota, null, 'lo que falló no se recuerda');
  estado.sinLeer = null;
  pasaUnaHora();
  assert.equal((await pedir()).total, 1, 'vale lo último que se supo');
  estado.lista = [...estado.lista, auditoria('Beta', '2026')];
  estado.sinLeer = ['/casa/Beta'];
  const { correo, nota } = await pedir();
  assert.equal(nota, 'No se pudo leer lo de “Beta”: falta aquí.');
  assert.ok(correo.cuerpo.includes(nota));
  estado.lista = [auditoria('Muda', '2026', { falla: 'callada', ejercicios: [] })];
  const muda = await pedir();
  assert.deepEqual([muda.sinBloque, muda.nota?.includes('falta aquí')], [1, true]);
  // Sin su carpeta se nombra, aunque sea la única, hasta que se quita de la lista.
  const movida = auditoria('Movida', '2026', { existe: false, ejercicios: [] });
  for (const otras of [[], [auditoria('Alfa', '2026')]]) {
    estado.lista = [...otras, movida];
    const hoja = await pedir();
    assert.equal(hoja.nota, 'No se pudo leer lo de “Movida”: puede faltar aquí.');
    assert.deepEqual([hoja.total, hoja.sinBloque], [otras.length, 1]);
    assert.ok(hoja.correo.cuerpo.includes(hoja.nota));
  }
  estado.lista = estado.lista.slice(0, 1);
  assert.equal((await pedir()).nota, null);
});
