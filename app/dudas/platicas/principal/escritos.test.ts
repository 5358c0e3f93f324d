import assert from 'node:assert/strict';
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { programa as delPlugin } from '../../../../plugin/de-prueba.ts';
import {
  armarCasa,
  oido,
  sistemaDePrueba,
} from '../../../asistente/sesiones/principal/de-prueba.ts';
import { borrarRastro } from '../../../asistente/sesiones/principal/proceso/rastro.ts';
import { barrerTemporales } from '../../../asistente/sesiones/principal/proceso/temporal.ts';
import { crearLinux } from '../../../cimientos/linux/principal/crear.ts';
import { paraLaPlatica } from '../../pendientes/principal/platica.ts';
import { crearEscritos } from './escritos.ts';

const casa = await armarCasa();
writeFileSync(
  join(casa.trabajo, '_control', 'alta.json'),
  JSON.stringify({ empresa: 'Cliente, S.A.', ejercicios: { 2026: {} } }),
);
const ARCHIVO = join(casa.trabajo, '_control', 'pendientes.json');
const MINUTO = 60_000;

const escrito = (decision: string, texto: string, mas: object = {}) => ({
  decision,
  texto,
  quien: 'Ana',
  fecha: '2026-10-09T10:00:00Z',
  del_equipo: true,
  ...mas,
});
const pendiente = (id: string, platica_socio: object[], mas: object = {}) => ({
  id,
  ejercicio: '2026',
  estado: 'abierta',
  titulo: `¿Qué pasa con ${id}?`,
  platica_socio,
  observado: 'Falta la póliza de agosto.',
  recomendacion: 'Pedirla.',
  ...mas,
});

/** Lo que Claude Code guarda de cada plática. */
const rastros = () =>
  readdirSync(join(casa.raiz, 'config', 'projects'), { recursive: true }).filter(uno =>
    String(uno).endsWith('.jsonl'),
  );

type Dicho = { decision: string; respuesta?: { texto: string } };
const yaDicho = (unos: Dicho[]) =>
  unos.map((uno): [string, boolean] => [uno.decision, Boolean(uno.respuesta?.texto)]);

function unaCompu(pendientes: object[], { tope = 60_000 } = {}) {
  writeFileSync(ARCHIVO, JSON.stringify({ version: 1, materialidades: {}, pendientes }));
  writeFileSync(join(casa.raiz, 'oido.jsonl'), '');
  const sistema = sistemaDePrueba(casa);
  const reloj = { ahora: 0, publicadas: 0, copias: 0, alPublicar() {} };
  const anotado: string[] = [];
  /** Lo de antes que recibe cada asistente: qué se escribió, y si ya tenía respuesta. */
  const sabian: [string, boolean][][] = [];
  const contestar = crearEscritos({
    sistema,
    linux: crearLinux(sistema),
    foto: false,
    alLimite() {},
    tope,
    ahora: () => reloj.ahora,
    anotar: (renglon: string) => anotado.push(renglon),
    entorno: () => sistema.entorno,
    registro: { auditoriasDeLaCompu: async () => [{ trabajo: casa.trabajo, alta: {} }] },
    puerta: { leerJson: async (ruta: string) => JSON.parse(readFileSync(ruta, 'utf8')) },
    sesiones: { loVedado: async () => [], cuentaListaParaClientes: async () => true },
    pendientes: {
      paraLaPlatica(...de: Parameters<typeof paraLaPlatica>) {
        const dicho = paraLaPlatica(...de);
        sabian.push(yaDicho(JSON.parse(dicho).a_distancia));
        return dicho;
      },
    },
    async programa(nombre: string, args: readonly string[], { entrada = '' } = {}) {
      const { dicho, falla } = delPlugin(nombre, args, {
        cwd: casa.trabajo,
        entrada: JSON.parse(String(entrada)),
      });
      assert.equal(falla, null);
      return { codigo: 0, salida: JSON.stringify(dicho) };
    },
    publicarCopia: () => reloj.copias++,
    async programaConCarpetas() {
      reloj.publicadas++;
      reloj.alPublicar();
      return { codigo: 0, salida: '{}' };
    },
  } as unknown as Parameters<typeof crearEscritos>[0]);
  const dichas = () =>
    JSON.parse(readFileSync(ARCHIVO, 'utf8')).pendientes.flatMap((p: { platica_socio: Dicho[] }) =>
      yaDicho(p.platica_socio),
    );
  return { contestar, reloj, dichas, anotado, sabian };
}

test('lo que escribe el equipo se contesta una vez, en su pendiente, y de la plática no queda nada', async () => {
  const { contestar, reloj, dichas } = unaCompu([
    pendiente('P1', [escrito('a', '¿Y la de julio?'), escrito('b', 'La de agosto ya llegó')]),
    pendiente('P2', [escrito('c', '¿Sigue?')], { estado: 'resuelta' }),
    pendiente('P3', [escrito('d', '¿Ya?', { respuesta: { texto: 'Sí.' } })]),
  ]);
  await Promise.all([contestar(), contestar()]);
  assert.deepEqual(dichas(), [
    ['a', true],
    ['b', true],
    ['c', false],
    ['d', true],
  ]);
  const oidos = oido(casa).map(({ texto }) => texto);
  assert.equal(oidos.length, 2);
  assert.match(oidos[0]!, /^Ana, de tu equipo en esta auditoría, .* sobre P1: “¿Y la de julio\?”/);
  assert.equal(reloj.publicadas, 2);
  await contestar();
  assert.equal(oido(casa).length, 2);
  assert.deepEqual(rastros(), []);
});

test('si la aplicación se cierra mientras se contesta, la siguiente borra lo que se platicó', async () => {
  const { contestar } = unaCompu([pendiente('P1', [escrito('a', 'No me contestes')])]);
  void contestar();
  while (oido(casa).length === 0 || rastros().length === 0)
    await new Promise(listo => setTimeout(listo, 20));
  const sistema = sistemaDePrueba(casa);
  const equipo = { sistema, linux: crearLinux(sistema) };
  await barrerTemporales('c', equipo, id => borrarRastro(sistema.entorno, id, equipo));
  assert.deepEqual(rastros(), []);
});

test('lo que llega mientras se contesta otra cosa se contesta enseguida', async () => {
  const { contestar, dichas, reloj } = unaCompu([
    pendiente('P1', [escrito('a', '¿Y la de julio?')]),
  ]);
  reloj.alPublicar = () => {
    reloj.alPublicar = () => {};
    const dicho = JSON.parse(readFileSync(ARCHIVO, 'utf8'));
    dicho.pendientes.push(pendiente('P2', [escrito('b', '¿Y la de agosto?')]));
    writeFileSync(ARCHIVO, JSON.stringify(dicho));
    void contestar();
  };
  await contestar();
  assert.deepEqual(dichas(), [
    ['a', true],
    ['b', true],
  ]);
});

test('a lo que se escribe después se contesta sabiendo lo que ya se contestó; si el pendiente se resolvió mientras, ya no', async () => {
  const { contestar, dichas, reloj, sabian } = unaCompu([
    pendiente('P1', [escrito('a', '¿Y la de julio?'), escrito('b', 'Perdón, la de agosto')]),
    pendiente('P2', [escrito('c', '¿Sigue?')]),
  ]);
  reloj.alPublicar = () => {
    const dicho = JSON.parse(readFileSync(ARCHIVO, 'utf8'));
    dicho.pendientes[1].estado = 'resuelta';
    writeFileSync(ARCHIVO, JSON.stringify(dicho));
  };
  await contestar();
  assert.deepEqual(sabian, [[], [['a', true]]]);
  assert.deepEqual(dichas().at(-1), ['c', false]);
});

test('a quien escribe viendo su copia le llega ahí, y se sabe como qué escribió', async () => {
  const aDistancia = (decision: string, mas: object) => ({
    ...escrito(decision, '¿Y la de julio?'),
    del_equipo: undefined,
    ...mas,
  });
  const { anotado, contestar, reloj, dichas } = unaCompu([
    pendiente('P1', [
      aDistancia('a', { rol: 'socio', quien: 'Rosa' }),
      aDistancia('b', { rol: 'encargado', quien: '' }),
    ]),
  ]);
  await contestar();
  assert.deepEqual(dichas(), [
    ['a', true],
    ['b', true],
  ]);
  const [rosa, encargado] = oido(casa).map(({ texto }) => texto);
  assert.match(rosa!, /^Rosa, el socio, escribe desde su copia, a distancia, sobre P1: /);
  assert.match(encargado!, /^El encargado, su encargado, .* en su copia y aquí no se confirma/s);
  assert.deepEqual([reloj.copias, reloj.publicadas], [2, 0]);
  assert.match(anotado.join('\n'), /el asistente le contestó al socio en P1/);
});

test('lo que no se pudo contestar se intenta tres veces, con su pausa, y no se anota como respuesta; con el límite lleno o sin internet, hasta que haya', async () => {
  const malas = [
    escrito('a', 'Ya llegó al límite'),
    escrito('b', 'No me contestes'),
    escrito('c', 'Se pierde la conexión'),
  ];
  const { anotado, contestar, reloj, dichas } = unaCompu([pendiente('P1', malas)], { tope: 1500 });
  for (const minutos of [0, 5, 11, 22, 40, 60]) {
    reloj.ahora = minutos * MINUTO;
    await contestar();
  }
  // El límite de Claude no es una respuesta suya: a ése se le sigue preguntando.
  assert.equal(anotado.filter(uno => uno.includes('se lo paso')).length, 5 + 3 + 5);
  assert.deepEqual(dichas(), [
    ['a', false],
    ['b', false],
    ['c', false],
  ]);
});
