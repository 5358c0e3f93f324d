// Quién lleva cada auditoría, contra la nube suplente y con la compu de cada quien.
import assert from 'node:assert/strict';
import { join } from 'node:path';
import { test } from 'node:test';
import { crearGente } from '../../../../suplentes/nube/de-prueba.ts';
import { leerConfig } from '../../../cimientos/nube/principal/config.ts';
import type { FirmAuditRow } from '../../../cimientos/nucleo/comun/alta.ts';
import type { AuditListEntry } from '../../../cimientos/nucleo/comun/registros.ts';
import { type VistaDeEncargados, vista } from '../comun/vista.ts';
import { crearEncargados } from './crear.ts';

/**
 * One simulated cloud serves every test here, and what one saves is still there for the next, so
 * their order counts.
 */
const gente = await crearGente();
const { nube, llevar, pedir, carpeta, empresa, cifrado, compuDe: huellaDeCompu, ids } = gente;
const [norte, sur, sinNombre] = ['norte', 'sur', 'sin nombre'].map(empresa) as [
  string,
  string,
  string,
];
/**
 * All three carry the same encrypted name: the names checked below come from the stubs in
 * `compuDe`, not from here. What varies is `firma`, which decides which ones the socio can change.
 */
const anunciada = (huella: string, firma?: string) => ({
  huella,
  ejercicio: '2026',
  nombre: cifrado('A'),
  identidad: cifrado('A'),
  carpetas: cifrado('[]'),
  firma,
});
// Has to come before any save: the cloud refuses an audit that nobody announced, as the lost
// computer's test checks at its end.
await llevar('auxiliar', [
  anunciada(norte, ids.socio),
  anunciada(sur, 'titular'),
  anunciada(sinNombre, 'titular'),
]);

const suya = (cual: string, mas: Partial<AuditListEntry> = {}) =>
  ({ empresa: cual, identidad: null, existe: true, ...mas }) as AuditListEntry;
/**
 * The audit lists are the same for everyone and only the account in `archivo` changes, so any
 * difference between titular, socio and encargada comes from the cloud's answer.
 */
const compuDe = (archivo: string) =>
  crearEncargados({
    configNube: () => leerConfig(join(carpeta, archivo)),
    seConocenTodas: () => true,
    delDespacho: async () =>
      [
        { huella: norte, nombre: 'Norte, como la llama otra compu' },
        { huella: sur, nombre: 'Ámbar del Sur', personas: ['Luis'], sinCompu: '2026-10-12' },
        { nombre: 'Sin huella' },
      ] as FirmAuditRow[],
    listaAuditorias: async () => ({
      actual: null,
      auditorias: [
        suya('Norte'),
        suya('De prueba', { prueba: true }),
        suya('De ejemplo', { ejemplo: true }),
        suya('Ya no está', { existe: false }),
      ],
    }),
  });
const leer = async (archivo: string) =>
  (await compuDe(archivo).respuestas.encargados()) as VistaDeEncargados;

test('las auditorías salen una vez, con el nombre de esta compu, y cada quien cambia las suyas', async () => {
  const titular = compuDe('nube.json').respuestas;
  const deAna = { persona: ids.encargada!, empresas: [norte, sinNombre] };
  assert.ok('ok' in (await titular.guardarEncargados(deAna)));

  const suyas = await leer('nube.json');
  // Norte comes once, under its local name. The test, sample and no longer existing ones are
  // filtered out, and `sinNombre` isn't listed because neither stub names it.
  assert.deepEqual(
    suyas.auditorias.map(una => [una.nombre, una.encargado?.nombre, una.cambia, una.linea.texto]),
    [
      ['Ámbar del Sur', undefined, true, 'Sin encargado todavía'],
      ['Norte', 'Ana Solís', true, 'Su encargado: Ana Solís'],
    ],
  );
  assert.match(suyas.auditorias[0]!.sinCompu!, /la llevaba Luis. Para seguirla en otra/);
  assert.equal(suyas.resumen, '1 sin encargado');
  // Two, though only one of them is in the list above: the count comes from the cloud's map, which
  // does include `sinNombre`.
  assert.equal(suyas.lleva[ids.encargada!], 'Lleva como encargado 2 auditorías.');
  assert.deepEqual(Object.keys(suyas.encargados).sort(), [norte, sinNombre].sort());

  const delSocio = await leer('nube-socio.json');
  assert.deepEqual(
    delSocio.auditorias.map(una => una.cambia),
    [false, true],
  );
  assert.deepEqual([delSocio.cambia, delSocio.soloLasSuyas], [true, true]);
  const socio = compuDe('nube-socio.json').respuestas;
  const ajena = await socio.guardarEncargados({ empresa: sur, persona: ids.encargada! });
  assert.match('error' in ajena ? ajena.error : '', /no te toca/);
  // Without `habia` there is no reading beforehand, and `null` takes the encargado off.
  // `sinNombre`, which isn't on his screen, has to stay as it was.
  assert.deepEqual(await socio.guardarEncargados({ empresa: norte, persona: null }), {
    ok: true,
    encargados: { [sinNombre]: ids.encargada },
  });
  assert.equal((await leer('nube-encargada.json')).cambia, false);
});

test('lo que alguien más le dio mientras se escogía se queda', async () => {
  const titular = compuDe('nube.json').respuestas;
  const persona = ids.encargada!;
  const empieza = await titular.guardarEncargados({ persona, empresas: [sinNombre] });
  assert.ok('ok' in empieza);
  // La lista que ella tiene abierta es de antes de esto.
  await compuDe('nube-socio.json').respuestas.guardarEncargados({ empresa: norte, persona });
  // The open screen shows only `sinNombre`, and she swaps it for `sur`. By then the cloud also has
  // `norte`, given by the socio, so the merge has to end in norte and sur.
  const cambio = { persona, empresas: [sur], habia: { [sinNombre]: persona } };
  const queda = await titular.guardarEncargados(cambio);
  assert.deepEqual(
    'encargados' in queda && Object.keys(queda.encargados).sort(),
    [norte, sur].sort(),
  );
  // A quien alguien más puso mientras se escogía a otra persona no se le quita sin decirlo.
  for (const otro of [
    { empresa: norte, persona: null, habia: null },
    { persona: 'otra', empresas: [norte], habia: {} },
  ]) {
    // One change for each mode. In both, the screen showed Norte with nobody while the cloud has
    // it with Ana, so `yaEs` comes back and nothing is sent.
    const puesta = await titular.guardarEncargados(otro);
    assert.equal('yaEs' in puesta && puesta.yaEs, 'Ana Solís');
  }
  // Lo que no se pudo es guardarla, aunque haya fallado al leer la de hoy.
  nube.falla = 'sin-nube';
  // `cambio` carries `habia`, so the failure comes from the reading that goes before the save, not
  // from the sending.
  const sinNube = await titular.guardarEncargados(cambio);
  // Restored before checking, so that a failed assertion doesn't leave the shared cloud down for
  // the tests that follow.
  nube.falla = 'bien';
  assert.match('error' in sinNube ? sinNube.error : '', /^No se pudo guardar quién la lleva:/);
});

test('a la que llevan dos equipos, con distinto socio, su encargado se lo elige el titular, y se dice quién es', async () => {
  // A second announcement of Norte, from another computer and signed by the titular: the socio now
  // signs in one team but not in the other.
  const aparte = { ...anunciada(norte, 'titular'), firma_desde: '2026-10-12' };
  const senas = { [`${norte} 2026`]: ['a'.repeat(32)] };
  await pedir('encargada', 'POST /v1/auditorias/anunciar', { auditorias: [aparte], senas });
  const deNorte = async () =>
    (await leer('nube-socio.json')).auditorias.find(una => una.huella === norte)!;
  const { cambia, laCambia } = await deNorte();
  assert.deepEqual([cambia, laCambia?.slice(0, 19)], [false, 'La cambia Rosa Peña']);
  const cambio = { empresa: norte, persona: null };
  const suya = await compuDe('nube-socio.json').respuestas.guardarEncargados(cambio);
  assert.match('error' in suya ? suya.error : '', /Lo elige Rosa Peña/);
  assert.ok('ok' in (await compuDe('nube.json').respuestas.guardarEncargados(cambio)));
  // An empty announcement withdraws what that computer had put up; with the second team gone, the
  // socio can change it again.
  await pedir('encargada', 'POST /v1/auditorias/anunciar', { auditorias: [] });
  assert.equal((await deNorte()).cambia, true);
});

test('la que sólo llevaba una compu perdida también se le da a alguien', async () => {
  const titular = compuDe('nube.json').respuestas;
  // The auxiliar's computer is the one that announced Sur, so once it is removed no other has it.
  await pedir('titular', 'POST /v1/compus/quitar', { compu: huellaDeCompu('auxiliar') });
  const persona = ids.encargada!;
  // Sur has had this person since the second test. It is emptied first so that what gets checked
  // is a new assignment.
  await titular.guardarEncargados({ empresa: sur, persona: null });
  const dada = await titular.guardarEncargados({ empresa: sur, persona });
  assert.equal('ok' in dada && dada.encargados[sur], persona);
  // La que nadie anunció no es que la nube sea de antes.
  const ajena = await titular.guardarEncargados({ empresa: empresa('de nadie'), persona });
  assert.match('error' in ajena ? ajena.error : '', /no está en tu despacho/);
});

test('lo que falta se dice antes de mandarlo; sin nube no hay nada que enseñar', async () => {
  const { respuestas, auditoriasParaEquipos } = compuDe('no-hay.json');
  assert.equal(await respuestas.encargados(), null);
  assert.deepEqual(await auditoriasParaEquipos(), []);
  // The first change is complete, so what answers is the missing connection. The other two do have
  // a cloud, but stop before anything is sent to it.
  const casos: [string, object, RegExp][] = [
    ['no-hay.json', { empresa: norte, persona: null }, /no está conectada a la nube/],
    ['nube.json', { persona: '', empresas: [] }, /^Elige a la persona/],
    ['nube.json', { empresa: '', persona: null }, /^Elige la auditoría/],
  ];
  for (const [archivo, cambio, dice] of casos) {
    const r = await compuDe(archivo).respuestas.guardarEncargados(cambio as never);
    assert.match('error' in r ? r.error : '', dice);
  }
});

test('una nube de antes no limita, o lo dice; sin gente, qué hacer primero', () => {
  const conocidas = [{ huella: norte, nombre: 'Norte' }];
  const deAntes = vista({ datos: { encargados: {}, cambia: true } }, conocidas);
  assert.ok(deAntes && 'auditorias' in deAntes);
  assert.deepEqual([deAntes.cambia, deAntes.soloLasSuyas], [true, false]);
  assert.match(deAntes.nota!, /dale a alguien el papel de encargado/);
  // An empty list with the third argument in false is a reading that failed, not an office without
  // audits.
  assert.match(
    (vista({ datos: { encargados: {} } }, [], false) as { error: string }).error,
    /^No se pudieron leer las auditorías/,
  );
  assert.match((vista({ sinServicio: true }, []) as { nota: string }).nota, /todavía no guarda/);
});
