import assert from 'node:assert/strict';
import { cpSync, readdirSync, truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { mientras } from '../../../app/equipo/entre_compus/comun/mientras.ts';
import { auditoriasDe } from '../../../suplentes/nube/despacho/auditorias.ts';
import { abrirNube, type NubeAbierta } from '../../../suplentes/nube/servidor.ts';
import { programaAparte, python, pythonAparte } from '../../de-prueba.ts';
import {
  CON_OTRO_RELOJ,
  type Compu,
  compusDe,
  conReloj,
  type Dicho,
  ENTREGAR,
  sinBajar,
} from '../de-prueba.ts';

const casa = carpetaPasajera();
let nube: NubeAbierta;
before(async () => {
  nube = await abrirNube(join(casa, 'nube'));
});
after(() => nube.cerrar());

const llevar = (de: Compu, a: Compu) => cpSync(de.equipo, a.equipo, { recursive: true });
const traer = (una: Compu): Promise<Dicho> =>
  una.correr(['traer', '--json', '--espera', '20'], undefined, 'en_equipo.py');
const anunciar = (una: Compu) =>
  una.correr(['anunciar', '--trabajo', una.trabajo, '--json'], undefined, 'auditorias.py');

/**
 * Todas las compus tienen la llave: quien quiera escribe en su carpeta lo que diga que decidió el socio. Con `--registrar`,
 * además le dice a la nube que lo manda él.
 */
const FORJAR = `
import json, sys
from pathlib import Path
from types import SimpleNamespace
from cimientos.nube import acceso, firmas
from equipo.en_comun import de_quien
from equipo.entre_compus import firmado
from equipo.entre_compus.notas import esta_compu
from expediente.tiempos import ahora, la_que_sigue
suyo, cuando = acceso.leer(), la_que_sigue(ahora(), 60_000)
ruta = next(Path(sys.argv[1]).glob(f"Varemo (para el equipo)/2026/{esta_compu(suyo)}/*/en_comun.json"))
dicho = firmado.leer(ruta, suyo.llave)
for lugar, valor in json.loads(sys.argv[2]).items():
    vale = {"valor": valor, "cuando": cuando, "de": dicho["compu"], "vio": {}}
    dicho["lugares"][lugar] = {"vale": vale, "nacio": [cuando, dicho["compu"], 0]}
    if "--registrar" in sys.argv:
        donde = SimpleNamespace(huella=dicho["auditoria"], ejercicio="2026")
        firmas.registrar(suyo, de_quien._huella(donde, lugar, vale), dicho["auditoria"], "2026", False)
firmado.escribir(ruta, suyo.llave, dicho)`;

const CIFRAS = { global: 9e6, ejecucion: 7e6, trivial: 4e5, base: 'Ventas' };
const BANCOS = { rubro: '500', nombre: 'Bancos', quien: 'Julián Ortega' };
const PUNTO = { punto: 'riesgos', nota: '', vio: 'x', persona_id: 'p1' };
const LUIS = { persona_id: 'p3', nombre: 'Luis Mora' };

test('con la llave del despacho nadie decide por el socio en las demás compus; lo que él decide llega, también si la nube tardó', async () => {
  const compu = compusDe(casa);
  const [ana, julian] = [compu('a', 'nube-encargada.json'), compu('a', 'nube-socio.json')];
  const luis = compu('a', 'nube-auxiliar.json');
  for (const una of [ana, julian, luis]) {
    const alta = una.leer('alta.json');
    alta.ejercicios[2026].socio_firma = { persona_id: 'p1', nombre: 'Julián Ortega' };
    una.escribir('alta.json', alta);
    await una.correr(['recibir'], undefined, 'sellos.py');
    await traer(una);
  }
  const delAno = (una: Compu) => una.leer('avance.json').ejercicios?.[2026] ?? {};

  const fecha = '2026-12-20T10:00:00.000Z';
  const suyas = { nombre: 'Julián Ortega', fecha, razon: 'Se vio con el equipo.' };
  const como = { quien: 'Julián Ortega', fecha, con: {}, texto: 'No hay fraude en los ingresos.' };
  const forjadas = {
    'legajo/fechar': { fechado: { fecha: '2027-03-28', quien: 'Julián Ortega', anotado: fecha } },
    'calidad/planeacion': { ...suyas, vio: 'x' },
    [`calidad/punto/riesgos/${fecha}`]: { ...suyas, ...PUNTO },
    'auditable/decision': { ...suyas, salida: 'sustantivo' },
    'riesgo/conclusion/fraude': como,
    'pedido/liga': { url: 'https://1drv.ms/f/de-luis', quien: 'Julián Ortega', fecha },
    'materialidad/decidida': { ...CIFRAS, desde: fecha, quien: 'Julián Ortega' },
    'se_queda/500/bancos': { ...BANCOS, compu: '0a1b2c3d4e5f', de: 'Luis Mora', fecha },
    'fecha/informe': { fecha: '2027-01-10', quien: 'Julián Ortega', anotada: fecha },
    'firma/socio': { ...LUIS, puso: 'Julián Ortega', desde: fecha },
  };
  const args = ['-c', FORJAR, luis.equipo, JSON.stringify(forjadas)];
  assert.equal(python(args, { entorno: luis.entorno }).salida, '');
  llevar(luis, ana);
  const { esperan, traido } = await traer(ana);
  assert.deepEqual([esperan.sort(), traido], [Object.keys(forjadas).sort(), []]);
  assert.equal(delAno(ana).legajo, undefined);
  const dicho = { papeles: 0, juntado: 0, vistos: {} };
  const [parte] = mientras((await ana.vuelta()).espera, dicho, 'Ana Solís');
  assert.match(parte!.texto, /^Falta comprobar quién decidió algo en /);
  assert.match(parte!.papeles!.join(), /28 de marzo de 2027. Su compu todavía no le dice/);

  // Sin internet, o sin que OneDrive baje lo de Luis, es lo mismo que ya se leyó: no es otra noticia.
  const esperaba = () =>
    ana
      .leer('en_comun.json')
      .ejercicios[2026].cambiado.find(({ que }: { que: string }) => que === 'por_comprobar');
  const leida = esperaba();
  nube.falla = 'sin-nube';
  await traer(ana);
  nube.falla = 'bien';
  assert.deepEqual(esperaba(), leida);
  await sinBajar(ana, 'en_equipo.py', ['traer', '--json', '--espera', '20']);
  await traer(ana);
  assert.deepEqual(esperaba(), leida);
  const suya = join(ana.equipo, 'Varemo (para el equipo)', '2026', leida.de.compu);
  truncateSync(join(suya, readdirSync(suya)[0]!, 'en_comun.json'), 100);
  await traer(ana);
  llevar(luis, ana);
  await traer(ana);
  assert.deepEqual(esperaba(), leida);

  const final = { desde: '2026-10', hasta: '2026-12' };
  const plan = { preliminar: { desde: '2026-01', hasta: '2026-09' }, final };
  await julian.correr(['decidir', '--quien=J', '--desde', '-'], plan, 'visitas.py');
  await julian.correr(['abrir', '--visita=final', '--quien=J'], undefined, 'visitas.py');
  const url = 'https://1drv.ms/f/de-julian';
  await julian.correr(['liga', `--url=${url}`, '--quien=J'], undefined, 'solicitudes.py');
  nube.falla = 'sin-nube';
  await traer(julian);
  llevar(julian, ana);
  assert.ok((await traer(ana)).esperan.includes('visitas/abierta'));
  assert.notEqual(delAno(ana).visitas?.abierta, 'final');
  nube.falla = 'bien';
  await traer(julian);
  await traer(ana);
  assert.equal(delAno(ana).visitas.abierta, 'final');
  assert.equal(ana.leer('solicitudes.json').ejercicios[2026].liga.url, url);

  // Lo que él abrió y puso nadie lo cierra ni lo quita desde la carpeta.
  await anunciar(ana);
  const deshechas = { 'visitas/abierta': { abierta: 'preliminar' }, 'pedido/liga': {} };
  const deshacer = ['-c', FORJAR, luis.equipo, JSON.stringify(deshechas), '--registrar'];
  assert.equal((await pythonAparte(deshacer, luis.opciones)).salida, '');
  llevar(luis, ana);
  assert.ok((await traer(ana)).esperan.includes('pedido/liga'));
  assert.equal(delAno(ana).visitas.abierta, 'final');
  assert.equal(ana.leer('solicitudes.json').ejercicios[2026].liga.url, url);
});

test('lo que ya se comprobó deja de decirse aunque lo de otra compu no baje, y no regresa por quedarse sin internet', async () => {
  const compu = compusDe(casa);
  const [ana, julian] = [compu('h', 'nube-encargada.json'), compu('h', 'nube-socio.json')];
  const luis = compu('h', 'nube-auxiliar.json');
  for (const una of [ana, julian, luis]) {
    await una.correr(['recibir'], undefined, 'sellos.py');
    await traer(una);
  }
  llevar(luis, ana);
  const ponerLiga = (una: Compu, quien: string) =>
    una.correr(
      ['liga', `--url=https://1drv.ms/f/${quien}`, '--quien=Q'],
      undefined,
      'solicitudes.py',
    );
  const falta = () =>
    ana
      .leer('en_comun.json')
      .ejercicios[2026].cambiado.filter(({ que }: { que: string }) => que === 'por_comprobar')
      .length;
  await ponerLiga(julian, 'julian');
  nube.falla = 'sin-nube';
  await traer(julian);
  nube.falla = 'bien';
  llevar(julian, ana);
  await traer(ana);
  assert.equal(falta(), 1);

  await traer(julian);
  const todas = join('Varemo (para el equipo)', '2026');
  const [deLuis] = readdirSync(join(luis.equipo, todas));
  const sinLoDeLuis = { ...ana, equipo: join(ana.equipo, todas, deLuis!) };
  await sinBajar(sinLoDeLuis, 'en_equipo.py', ['traer', '--json', '--espera', '20']);
  assert.match(ana.leer('solicitudes.json').ejercicios[2026].liga.url, /julian$/);
  assert.equal(falta(), 0);

  // La de Julián sigue en su carpeta, y aquí ya se cambió.
  await ponerLiga(ana, 'ana');
  await traer(ana);
  nube.falla = 'sin-nube';
  await traer(ana);
  nube.falla = 'bien';
  assert.equal(falta(), 0);
});

test('tampoco con su propia cuenta: ni con un campo de más, ni sin decir quién, ni abriendo la final antes de que haya otra', async () => {
  const compu = compusDe(casa);
  const [ana, luis] = [compu('b', 'nube-encargada.json'), compu('b', 'nube-auxiliar.json')];
  for (const una of [ana, luis]) {
    await una.correr(['recibir'], undefined, 'sellos.py');
    await traer(una);
  }
  const fecha = '2026-12-20T10:00:00.000Z';
  const [quien, nombre] = ['Julián Ortega', 'Luis Mora'];
  const forjadas = {
    'pedido/liga': { url: 'https://1drv.ms/f/de-luis', quien, nombre, fecha },
    'riesgo/conclusion/fraude': { quien: '', fecha, con: {}, texto: 'No hay fraude.' },
    'visitas/abierta': { abierta: 'final', abrio: quien, abierta_desde: fecha },
    'auditable/decision': { salida: 'sustantivo', razon: 'Sí se puede.', nombre, fecha },
    'firma/socio': { ...LUIS, puso: nombre, desde: fecha },
  };
  const args = ['-c', FORJAR, luis.equipo, JSON.stringify(forjadas), '--registrar'];
  assert.equal((await pythonAparte(args, luis.opciones)).salida, '');
  llevar(luis, ana);
  const { esperan, traido } = await traer(ana);
  assert.deepEqual([esperan.sort(), traido], [Object.keys(forjadas).sort(), []]);
});

test('en su propio nombre, un auxiliar del equipo tampoco abre la final, pone la liga ni concluye del fraude; solo, sí', async () => {
  const compu = compusDe(casa);
  const [ana, luis] = [compu('c', 'nube-encargada.json'), compu('c', 'nube-auxiliar.json')];
  for (const una of [ana, luis]) {
    await una.correr(['recibir'], undefined, 'sellos.py');
    await traer(una);
  }
  const quien = 'Luis Mora';
  const plan = {
    preliminar: { desde: '2026-01', hasta: '2026-09' },
    final: { desde: '2026-10', hasta: '2026-12' },
  };
  await ana.correr(['decidir', '--quien=Ana', '--desde', '-'], plan, 'visitas.py');
  await traer(ana);
  const dejar = async (fecha: string) => {
    const suyas = {
      'pedido/liga': { url: `https://1drv.ms/f/${fecha}`, quien, fecha },
      'riesgo/conclusion/fraude': { quien, fecha, con: {}, texto: 'No hay fraude.' },
      'visitas/abierta': { abierta: 'final', abrio: quien, abierta_desde: fecha },
      // Con una sola visita, la final se abre sola.
      'visitas/decidida': { final: plan.final, quien, fecha },
      // De éstas basta saber de quién son; con otro nombre en la carpeta, se dice el de su cuenta.
      'fecha/informe': { fecha: fecha.slice(0, 10), quien: 'Julián Ortega', anotada: fecha },
    };
    const args = ['-c', FORJAR, luis.equipo, JSON.stringify(suyas), '--registrar'];
    assert.equal((await pythonAparte(args, luis.opciones)).salida, '');
    llevar(luis, ana);
    const { de, esperan } = await traer(ana);
    return [de, esperan.sort()];
  };
  await anunciar(ana);
  const deQuienDirige = [
    'pedido/liga',
    'riesgo/conclusion/fraude',
    'visitas/abierta',
    'visitas/decidida',
  ];
  assert.deepEqual(await dejar('2026-12-20T10:00:00.000Z'), [[quien], deQuienDirige]);
  await ana.correr(['anunciar', '--json'], undefined, 'auditorias.py');
  await anunciar(luis);
  assert.deepEqual(await dejar('2026-12-21T10:00:00.000Z'), [[quien], []]);
});

test('la nube sabe juntas a dos compus cuando una halla en la carpeta del equipo la seña de la otra', async () => {
  const compu = compusDe(casa);
  const [ana, luis] = [
    compu('juntas', 'nube-encargada.json'),
    compu('juntas', 'nube-auxiliar.json'),
  ];
  for (const una of [ana, luis]) {
    una.escribir('alta.json', { ...una.leer('alta.json'), empresa: 'Dos que empiezan a la vez' });
    await traer(una);
    await anunciar(una);
  }
  const deVerdad = () => {
    const { empresa } = nube.datos.despacho.juntas!.at(-1)!;
    return auditoriasDe(nube.datos.despacho).get(empresa)!.juntos;
  };
  assert.deepEqual(deVerdad(), ['p2'], 'cada una tiene todavía su carpeta sin lo de la otra');
  llevar(ana, luis);
  const dichas = [(await traer(luis)).cambio_de_quien_es, (await traer(luis)).cambio_de_quien_es];
  assert.deepEqual(dichas, [true, false], 'se anuncia una vez');
  await anunciar(luis);
  assert.deepEqual(deVerdad().sort(), ['p2', 'p3']);
  // Las señas no están en la nube: sólo sus huellas.
  const { mia } = ana.leer('senas.json').ejercicios[2026];
  assert.ok(!JSON.stringify(nube.datos.despacho).includes(mia));
});

/** En la carpeta de esa compu, su papel dice que lo aprobó el socio ese día. */
const APROBAR = `
import sys
from pathlib import Path
from cimientos.nube import acceso
from equipo.entre_compus import firmado
from equipo.entre_compus.notas import esta_compu
suyo = acceso.leer()
ruta = next(Path(sys.argv[1]).glob(f"Varemo (para el equipo)/2026/{esta_compu(suyo)}/*/estado.json"))
dicho = firmado.leer(ruta, suyo.llave)
quien, cuando = "Julián Ortega", f"{sys.argv[2]}T10:00:00.000Z"
es_primera = "--primera" in sys.argv
firma = {"primera_firma": quien, "primera_fecha": cuando} if es_primera else {"estado": "revisado", "aprobo": quien, "aprobado": cuando}
dicho["papeles"][0].update(firma)
dicho["vez"] += 10**6
firmado.escribir(ruta, suyo.llave, dicho)`;

/** La compu de quien lo aprobó se lo dice a la nube. */
const DECIRLO = `
import sys
from pathlib import Path
from cimientos.nube import acceso, firmas
from equipo.entre_compus import aprobados_alla, firmado
suyo = acceso.leer()
estados = (firmado.leer(una, suyo.llave) for una in Path(sys.argv[1]).glob("Varemo (para el equipo)/2026/*/*/estado.json"))
[(estado, suya)] = [(uno, suya) for uno in estados for suya, _, _ in aprobados_alla.firmas(uno)]
firmas.registrar(suyo, suya, estado["auditoria"], "2026", False)`;

test('un papel que en otra compu dice que lo aprobó el socio cuenta aquí hasta que la nube sabe que fue él', async () => {
  const compu = compusDe(casa);
  const [ana, luis] = [compu('f', 'nube-encargada.json'), compu('f', 'nube-auxiliar.json')];
  assert.equal(python(['-c', ENTREGAR, luis.trabajo]).salida, '');
  const pasar = async () => {
    llevar(luis, ana);
    await traer(ana);
    const [deLuis] = (await ana.vuelta()).espera.compus;
    const { antes_de_firmar: antes } = await ana.correr(['visor'], undefined, 'calendario.py');
    const sinAprobar = /todavía no hay ningún papel aprobado/.test(antes.impide.join());
    return [deLuis.papeles[0].estado, sinAprobar];
  };
  await traer(luis);
  assert.deepEqual(await pasar(), ['listo', true]);
  const { salida } = python(['-c', APROBAR, luis.equipo, '2026-12-20'], { entorno: luis.entorno });
  assert.equal(salida, '');
  assert.deepEqual(await pasar(), ['listo', true]);

  // Él lo aprobó sin internet, y la nube lo sabe después. Ana lleva además otro año, que las demás no tienen.
  const alta = ana.leer('alta.json');
  const { 2026: suyo } = alta.ejercicios;
  ana.escribir('alta.json', { ...alta, ejercicios: { 2025: suyo, 2026: suyo } });
  const reloj = join(casa, 'reloj.py');
  writeFileSync(reloj, CON_OTRO_RELOJ);
  const conocidas: Record<string, string> = {};
  const vuelta = async (segundos: number) => {
    const args = ['vuelta', '--json', '--con-espera', '--desde', '-', '--trabajo', ana.trabajo];
    const correr = conReloj(reloj, segundos, ana);
    const { dicho, falla } = await correr('del_equipo.py', args, { entrada: conocidas });
    assert.equal(falla, null);
    for (const una of dicho.auditorias) conocidas[`${una.trabajo}//${una.ejercicio}`] = una.firma;
    return dicho.auditorias.at(-1).espera?.compus[0].papeles[0].estado;
  };
  assert.equal(await vuelta(0), 'listo');
  await vuelta(0);
  const julian = compu('f', 'nube-socio.json');
  const decirlo = ['-c', DECIRLO, ana.equipo];
  // Mientras, en el despacho le corrigieron el nombre.
  const persona = nube.datos.despacho.personas.find(({ id }) => id === 'p1')!;
  const { nombre } = persona;
  const independencia = () => ana.correr(['traer', '--json'], undefined, 'independencia.py');
  await independencia();
  persona.nombre = 'Julián Ortega Ruiz';
  await independencia();
  // Luis lo dice antes, con su cuenta: no se lo gana.
  for (const quien of [luis, julian])
    assert.equal((await pythonAparte(decirlo, quien.opciones)).salida, '');
  assert.equal(await vuelta(600), 'revisado');
  persona.nombre = nombre;
});

/** Lo que ve el panel en esos minutos, y cuántas veces se le ha preguntado a la nube de quién es. */
const MIRAR = `
import json, sys, time
from pathlib import Path
from cimientos.nube import acceso, firmas
from equipo import visor
preguntas, cuentas = [], firmas.cuentas
firmas.cuentas = lambda *de, **mas: preguntas.append(de) or cuentas(*de, **mas)
for minuto in sys.argv[1:]:
    time.time = lambda: 1_800_000_000 + int(minuto) * 60
    [otra] = visor.ver(Path.cwd(), acceso.leer())["espera"]["compus"]
    papel = otra["papeles"][0]
    print(json.dumps([papel.get("primera_firma") or papel["estado"], len(preguntas)]))`;

const EN_CUANTO_LLEGA = [
  ['la aprobación', '--ultima', 'revisado'],
  ['la primera de dos firmas', '--primera', 'Julián Ortega'],
] as const;
for (const [que, cual, seVe] of EN_CUANTO_LLEGA)
  test(`${que} de otra compu se ve en cuanto llega, y a una nube que todavía no la sabe no se le pregunta cada minuto`, async () => {
    const compu = compusDe(casa);
    const [ana, luis] = [compu(cual, 'nube-encargada.json'), compu(cual, 'nube-auxiliar.json')];
    const julian = compu(cual, 'nube-socio.json');
    assert.equal(python(['-c', ENTREGAR, luis.trabajo]).salida, '');
    await traer(luis);
    llevar(luis, ana);
    await traer(ana);
    await ana.vuelta();
    const { salida } = python(['-c', APROBAR, luis.equipo, '2026-12-21', cual], {
      entorno: luis.entorno,
    });
    assert.equal(salida, '');
    llevar(luis, ana);
    const mirar = async (...minutos: number[]) => {
      const dicho = await pythonAparte(['-c', MIRAR, ...minutos.map(String)], ana.opciones);
      return dicho.salida
        .trim()
        .split('\n')
        .map(renglon => JSON.parse(renglon));
    };
    assert.deepEqual(await mirar(0, 1), [
      ['listo', 1],
      ['listo', 1],
    ]);
    assert.equal((await pythonAparte(['-c', DECIRLO, ana.equipo], julian.opciones)).salida, '');
    assert.deepEqual(await mirar(5, 6, 11), [
      [seVe, 1],
      [seVe, 1],
      [seVe, 1],
    ]);
  });

test('una corrección de la fecha del informe llega con su nombre, y no sirve para que otro lo haya fechado', async () => {
  const compu = compusDe(casa);
  const [ana, julian] = [compu('d', 'nube-encargada.json'), compu('d', 'nube-socio.json')];
  const luis = compu('d', 'nube-auxiliar.json');
  const todas = [ana, julian, luis];
  for (const una of todas) {
    await una.correr(['recibir'], undefined, 'sellos.py');
    await traer(una);
  }
  const FECHAR = `
import json, sys
from pathlib import Path
from expediente import avance, legajo
from expediente.persona import la_persona
casa = Path.cwd()
with avance.cambiar(casa, "2026") as del_ano:
    suyo = {**((del_ano.get("legajo") or {}).get("fechado") or {}), **json.loads(sys.argv[1])}
    legajo.anotar(casa, "2026", del_ano, "fechar", la_persona().nombre(""), {"fechado": suyo})`;
  const guion = join(casa, 'fechar.py');
  writeFileSync(guion, FECHAR);
  const fechar = async (una: Compu, suyo: object) =>
    assert.equal((await pythonAparte([guion, JSON.stringify(suyo)], una.opciones)).salida, '');
  const fechado = (una: Compu) => una.leer('avance.json').ejercicios[2026]?.legajo?.fechado;
  const pasar = async (de: Compu, a: Compu) => {
    await traer(de);
    llevar(de, a);
    return (await traer(a)).esperan;
  };
  const [anotado, quien] = ['2027-01-20T10:00:00.000Z', 'Julián Ortega'];
  await fechar(julian, { fecha: '2027-01-20', quien, anotado });
  assert.deepEqual(await pasar(julian, ana), []);
  const corregido = { decia: '2027-01-20', quien: 'Ana Solís', fecha: '2027-01-22T10:00:00.000Z' };
  await fechar(ana, { fecha: '2027-01-21', corregido });
  // A quien ya la tenía, y a quien apenas llega.
  assert.deepEqual(await pasar(ana, julian), []);
  assert.deepEqual(await pasar(ana, luis), []);
  for (const una of todas) assert.deepEqual(fechado(una), { ...fechado(ana), quien, corregido });

  const [otraAna, otroLuis] = [compu('e', 'nube-encargada.json'), compu('e', 'nube-auxiliar.json')];
  for (const una of [otraAna, otroLuis]) {
    await una.correr(['recibir'], undefined, 'sellos.py');
    await traer(una);
  }
  // La que corrigió la suya antes de que nadie más la viera.
  await fechar(otraAna, { fecha: '2027-01-21', quien: 'Ana Solís', anotado, corregido });
  assert.deepEqual(await pasar(otraAna, otroLuis), []);
  await fechar(otraAna, { fecha: '2027-01-21', quien, anotado, corregido });
  assert.deepEqual(await pasar(otraAna, otroLuis), ['legajo/fechar']);
});

test('la materialidad con que se fechó el informe se queda, aunque otra compu acepte después otra sin saberlo', async () => {
  const compu = compusDe(casa);
  const ana = compu('materialidad', 'nube-encargada.json');
  const [julian, luis] = [
    compu('materialidad', 'nube-socio.json'),
    compu('materialidad', 'nube-auxiliar.json'),
  ];
  const todas = [ana, julian, luis];
  for (const una of todas) await una.correr(['recibir'], undefined, 'sellos.py');
  const decidir = async (una: Compu, global: number) => {
    const cifras = [`--global=${global}`, '--ejecucion=700', '--trivial=40', '--base=Ventas'];
    await una.correr(['materialidad', ...cifras], undefined, 'pendientes.py');
    const { preguntas } = una.leer('preguntas.json');
    const contesta = ['contestar', `--id=${preguntas.at(-1).id}`, '--eleccion=asi', '--quien=A'];
    await una.correr(contesta, undefined, 'preguntas.py');
  };
  const global = (una: Compu) => una.leer('pendientes.json').materialidades[2026].global;
  await decidir(ana, 900);
  for (const otra of [julian, luis]) {
    await traer(ana);
    llevar(ana, otra);
    await traer(otra);
  }
  // Todo lo que detiene el informe ya está.
  const FECHAR = `
from datetime import date
from pathlib import Path
from firma import fechar
fechar._exigir_que_se_pueda = fechar._revisar_el_dia = lambda *_: None
fechar._por_preguntar = lambda *_: None
fechar.fechar(Path.cwd(), "2026", date.today().isoformat(), "")`;
  assert.equal((await pythonAparte(['-c', FECHAR], ana.opciones)).salida, '');
  assert.equal(python(['-c', ENTREGAR, julian.trabajo]).salida, '');
  await decidir(julian, 1000);
  await traer(ana);
  await traer(julian);
  // A Luis le llega primero la de Julián.
  for (const [de, a] of [
    [julian, luis],
    [ana, luis],
    [julian, ana],
    [ana, julian],
    [julian, luis],
  ] as const) {
    llevar(de, a);
    assert.deepEqual((await traer(a)).esperan, []);
  }
  assert.deepEqual(todas.map(global), [900, 900, 900]);
  const dicho = (una: Compu) => una.leer('en_comun.json').ejercicios[2026].cambiado;
  assert.deepEqual(
    todas.map(una => dicho(una).map(({ que }: Dicho) => que)),
    [[], ['materialidad'], []],
    'sólo a Julián se le dice que la suya no quedó',
  );
  // Ni se le pregunta si lo que revisó alcanza: nada se hizo con la suya.
  assert.deepEqual(julian.leer('pendientes.json').pendientes, []);
});

const SE_SELLA_Y_SE_CORTA = `
import os
from pathlib import Path
from expediente import alta, firma
alta.ALTA._guardar = lambda *_: os._exit(9)
firma.poner(Path.cwd(), "2026", {"id": "titular", "nombre": ""}, "A", None)`;

test('quien firma es el mismo en todas las compus: el último que alguien puso, y sólo de ese año', async () => {
  const compu = compusDe(casa);
  const [ana, julian] = [compu('g', 'nube-encargada.json'), compu('g', 'nube-socio.json')];
  const alta = ana.leer('alta.json');
  const { 2026: suyo } = alta.ejercicios;
  ana.escribir('alta.json', { ...alta, ejercicios: { 2025: suyo, 2026: suyo } });
  Object.assign(ana.entorno, { VAREMO_EN: `${ana.trabajo}//2026` });
  const pedir = (una: Compu, persona: string, mas: object = {}, otros: string[] = []) =>
    programaAparte('alta.py', ['socio', '--persona', persona, '--quien=A', ...otros], {
      ...una.opciones,
      ...mas,
    });
  const poner = async (una: Compu, persona: string, mas: object = {}, ejercicio = '2026') => {
    const otros = ['--ejercicio', ejercicio, '--razon=Le toca'];
    assert.equal((await pedir(una, persona, mas, otros)).falla, null);
  };
  const firma = (una: Compu, ano = 2026) => una.leer('alta.json').ejercicios[ano].socio_firma;
  const pasar = async (de: Compu, a: Compu) => {
    await traer(de);
    llevar(de, a);
    return traer(a);
  };
  for (const una of [ana, julian]) {
    await una.correr(['recibir'], undefined, 'sellos.py');
    await traer(una);
  }
  await poner(ana, 'p1');
  // Al mismo, otro año, lo puso ahí alguien más.
  await poner(ana, 'p1', { cuenta: julian.opciones.cuenta }, '2025');
  const { esperan, texto } = await pasar(ana, julian);
  assert.deepEqual([esperan, texto], [[], 'Traje de Ana Solís: quién la firma.']);
  assert.deepEqual(firma(julian), firma(ana));

  // A quien todavía ve que falta no le cambia al que ya se puso; con su razón, sí.
  assert.match(
    (await pedir(ana, 'titular')).falla ?? '',
    /ya puso quién la firma: Julián Ortega\./,
  );
  assert.equal(firma(ana).persona_id, 'p1');
  // Cada quien puso a otro sin saberlo.
  await poner(ana, 'titular');
  await poner(julian, 'p1');
  await pasar(ana, julian);
  await pasar(julian, ana);
  for (const una of [ana, julian])
    assert.deepEqual([firma(una).persona_id, firma(una).puso], ['p1', 'Julián Ortega']);
  const [perdida] = ana.leer('en_comun.json').ejercicios[2026].cambiado;
  const { aqui, quedo } = perdida.versiones[0];
  assert.deepEqual(
    [perdida.nombre, aqui, quedo],
    ['quién firma la auditoría', 'Rosa Peña', 'Julián Ortega'],
  );
  assert.equal(firma(ana, 2025).puso, 'Julián Ortega');

  // Se va la luz cuando ya se selló quién sigue, y se pone otra vez: quién la firmaba no se olvida.
  assert.equal((await pythonAparte(['-c', SE_SELLA_Y_SE_CORTA], ana.opciones)).codigo, 9);
  await poner(ana, 'titular');
  const { firmaron } = ana.leer('alta.json').ejercicios[2026];
  assert.equal(firmaron.at(-1).persona_id, 'p1');
  // Quien se une después también sabe quiénes la firmaban, y ninguno lleva dentro a los de antes.
  const luis = compu('g', 'nube-auxiliar.json');
  await luis.correr(['recibir'], undefined, 'sellos.py');
  await pasar(ana, luis);
  assert.deepEqual(luis.leer('alta.json').ejercicios[2026].firmaron, firmaron);
  assert.ok(firmaron.every((una: Dicho) => !una.firmaron));
});

test('lo que alguien decidió antes de que le corrigieran el nombre también llega a las demás', async () => {
  const compu = compusDe(casa);
  const [ana, julian] = [compu('n', 'nube-encargada.json'), compu('n', 'nube-socio.json')];
  for (const una of [ana, julian]) await una.correr(['recibir'], undefined, 'sellos.py');
  const url = 'https://1drv.ms/f/de-julian';
  await julian.correr(['liga', `--url=${url}`, '--quien=J'], undefined, 'solicitudes.py');
  await traer(julian);
  const persona = nube.datos.despacho.personas.find(({ id }) => id === 'p1')!;
  const { nombre } = persona;
  persona.nombre = 'Julián Ortega Ruiz';
  llevar(julian, ana);
  const { esperan } = await traer(ana);
  persona.nombre = nombre;
  assert.deepEqual(esperan, []);
  assert.equal(ana.leer('solicitudes.json').ejercicios[2026].liga.url, url);
});

const SE_CORTA = `
import os, sys
from pathlib import Path
from cimientos.nube import acceso
from equipo.en_comun import lugares
from equipo.entre_compus import compartir
lugares.poner = lambda *_: os._exit(9)
compartir.traer(Path(sys.argv[1]), "2026", acceso.leer(), 20.0, True)`;

const DECIDE_MIENTRAS = `
import sys
from datetime import date
from pathlib import Path
from cimientos.nube import acceso
from equipo.en_comun import lugares
from equipo.entre_compus import compartir
from expediente import fechas
trabajo, poner = Path(sys.argv[1]), lugares.poner
def y_decide(*args):
    puestos = poner(*args)
    fechas.anotar(trabajo, "2026", "asamblea", "2027-04-02", "Julián", date(2026, 10, 9))
    return puestos
lugares.poner = y_decide
compartir.traer(trabajo, "2026", acceso.leer(), 20.0, True)`;

test('la fecha que alguien anota al llegar la de otra compu sale a las demás; la que quitó días antes no borra una más nueva', async () => {
  const compu = compusDe(casa);
  const [ana, julian] = [compu('f', 'nube-encargada.json'), compu('f', 'nube-socio.json')];
  const fecha = (una: Compu) => una.leer('avance.json').ejercicios[2026].fechas?.asamblea?.fecha;
  const anotar = (una: Compu, dia: string) => {
    const suya = ['anotar', '--cual=asamblea', `--fecha=${dia}`, '--quien=J'];
    return una.correr(suya, undefined, 'calendario.py');
  };
  const pasar = async (de: Compu, a: Compu) => {
    await traer(de);
    llevar(de, a);
    await traer(a);
  };
  await anotar(ana, '2027-04-01');
  await traer(ana);
  llevar(ana, julian);
  await pythonAparte(['-c', DECIDE_MIENTRAS, julian.trabajo], julian.opciones);
  await pasar(julian, ana);
  assert.deepEqual([fecha(julian), fecha(ana)], ['2027-04-02', '2027-04-02']);
  await julian.correr(['quitar', '--cual=asamblea'], undefined, 'calendario.py');
  await anotar(ana, '2027-04-03');
  await pasar(ana, julian);
  await pasar(julian, ana);
  assert.deepEqual([fecha(julian), fecha(ana)], ['2027-04-03', '2027-04-03']);
});

test('la liga del cliente que alguien cambia o quita no regresa de las compus que todavía la tienen', async () => {
  const compu = compusDe(casa);
  const [ana, julian] = [compu('q', 'nube-encargada.json'), compu('q', 'nube-socio.json')];
  for (const una of [ana, julian]) await una.correr(['recibir'], undefined, 'sellos.py');
  const liga = (una: Compu) => una.leer('solicitudes.json').ejercicios[2026].liga?.url;
  const poner = (una: Compu, cual: string) =>
    una.correr(['liga', cual, '--quien=J'], undefined, 'solicitudes.py');
  const pasar = async (de: Compu, a: Compu) => {
    await traer(de);
    llevar(de, a);
    await traer(a);
  };
  await poner(ana, '--url=https://1drv.ms/f/de-otro-cliente');
  await pasar(ana, julian);
  const seCorta = async () => {
    const { codigo } = await pythonAparte(['-c', SE_CORTA, julian.trabajo], julian.opciones);
    assert.equal(codigo, 9);
  };
  // La que puso Ana llega también si se va la luz cuando Julián ya la leyó y todavía no la pone; después de quitarla, igual.
  for (const url of ['https://1drv.ms/f/la-buena', 'https://1drv.ms/f/la-otra']) {
    await poner(ana, `--url=${url}`);
    await traer(ana);
    llevar(ana, julian);
    await seCorta();
    assert.notEqual(liga(julian), url);
    await traer(julian);
    await pasar(julian, ana);
    assert.deepEqual([liga(julian), liga(ana)], [url, url]);
    await poner(julian, '--quitar');
    await pasar(julian, ana);
    assert.deepEqual([liga(julian), liga(ana)], [undefined, undefined]);
  }
  // Si entonces él pone la suya, no vio la de Ana: a ella se le dice que ya no vale.
  const [deAna, deJulian] = ['https://1drv.ms/f/de-ana', 'https://1drv.ms/f/de-julian'];
  await poner(ana, `--url=${deAna}`);
  await traer(ana);
  llevar(ana, julian);
  await seCorta();
  // Vale la suya, aunque su reloj vaya atrasado.
  const reloj = join(casa, 'reloj.py');
  writeFileSync(reloj, CON_OTRO_RELOJ);
  const atrasada = conReloj(reloj, -3600, julian);
  await atrasada('solicitudes.py', ['liga', `--url=${deJulian}`, '--quien=J']);
  await atrasada('en_equipo.py', ['traer', '--espera=20']);
  llevar(julian, ana);
  await traer(ana);
  const [perdida] = ana.leer('en_comun.json').ejercicios[2026].cambiado;
  const { aqui, quedo } = perdida?.versiones[0] ?? {};
  assert.deepEqual([liga(ana), aqui, quedo], [deJulian, deAna, deJulian]);
  // Julián la quitó y apagó su compu; la que Ana puso después vale, aunque lo de él se sepa al último.
  await poner(ana, '--url=https://1drv.ms/f/de-otro-cliente');
  await pasar(ana, julian);
  await poner(julian, '--quitar');
  const url = 'https://1drv.ms/f/la-de-despues';
  await poner(ana, `--url=${url}`);
  await pasar(ana, julian);
  await pasar(julian, ana);
  assert.deepEqual([liga(julian), liga(ana)], [url, url]);
});
