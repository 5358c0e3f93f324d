// La calidad del encargo se decide y se revisa sin tener la auditoría en la compu.
import assert from 'node:assert/strict';
import { cpSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { abrirNube, type NubeAbierta } from '../../../suplentes/nube/servidor.ts';
import { programaAparte, python } from '../../de-prueba.ts';
import { type Compu, compusDe, type Dicho } from '../../equipo/de-prueba.ts';
import { conAjustes } from '../../firma/de-prueba.ts';
import { aDistancia, conAsuntos, RECOMIENDA } from './de-prueba.ts';

const casa = carpetaPasajera();
const { laQueLlevaLuis, quienMira } = aDistancia(casa);
let nube: NubeAbierta;
before(async () => {
  nube = await abrirNube(join(casa, 'nube'));
  nube.datos.despacho.copia = true;
});
after(() => nube.cerrar());

const RAZON = 'Es su primer año con nosotros.';

test('desde su copia, el socio aprueba lo que leyó, y quien revisa la calidad la termina', async () => {
  const luis = await laQueLlevaLuis('calidad');
  conAsuntos(luis);
  const materialidad = (global: number) => {
    const dato = luis.leer('pendientes.json');
    dato.materialidades[2026] = { global, ejecucion: 800_000, trivial: 50_000, base: 'Ventas' };
    luis.escribir('pendientes.json', dato);
  };
  materialidad(1_250_000);
  const julian = await quienMira(luis, 'nube-socio.json');
  const copia = (ruta: string) => JSON.parse(readFileSync(join(julian.carpeta, ruta), 'utf8'));
  const leida = (): Dicho => copia('calculado/calendario.json').calidad;
  const en = ({ huella }: Dicho) => ({ vio: { huella } });
  async function quedo(de: typeof julian, dicha: object): Promise<Dicho> {
    const { id, error } = await de.decidir(dicha);
    if (error) return error;
    await luis.aplicar();
    const { resultado } = await de.como(id);
    return resultado.clase ?? resultado.estado;
  }

  // La aprobó con la materialidad de su copia, y allá ya es otra.
  const planeacion = { tipo: 'aprobar_planeacion', objeto: {}, razon: RAZON };
  materialidad(2_500_000);
  assert.equal(await quedo(julian, { ...planeacion, ...en(leida().planeacion) }), 'cambio');
  await julian.bajar();
  assert.equal(await quedo(julian, { ...planeacion, ...en(leida().planeacion) }), 'aplicada');

  const lleva = { tipo: 'calidad_decidir', objeto: { lleva: 'si', revisor: 'titular' } };
  assert.equal(await quedo(julian, { ...lleva, razon: RAZON, ...en(leida()) }), 'aplicada');
  await luis.correr('auditorias.py', ['anunciar', '--trabajo', luis.trabajo, '--json']);
  await julian.bajar();
  assert.deepEqual(copia('RESUMEN.json').te_espera.calidad, {
    situacion: 'en_revision',
    revisor: 'titular',
  });

  assert.equal(copia('RESUMEN.json').semana.revisor, 'titular');

  const rosa = await quienMira(luis, 'nube.json', julian);
  const punto = { tipo: 'calidad_revisar', objeto: { punto: 'materialidad' } };
  assert.equal(await quedo(rosa, { ...punto, texto: '', ...en(leida().puntos[0]) }), 'aplicada');
  // Lo que se decide de su equipo no es suyo, aunque una copia de antes se lo ofrezca.
  const asi = {
    tipo: 'asi_pendiente',
    objeto: { pendiente: 'P1' },
    vio: { recomendacion: RECOMIENDA },
  };
  assert.equal(await quedo(rosa, asi), 'no_aplicada');
  // Quién la firma lo pone cualquier socio.
  const firma = { tipo: 'socio_firma', objeto: { persona: 'p1', nombre: 'Julián Ortega' } };
  assert.equal(await quedo(rosa, firma), 'aplicada');
  assert.equal(await quedo(julian, asi), 'aplicada');
  const fin = { tipo: 'calidad_terminar', objeto: {}, texto: 'Vi los juicios: nada me preocupa.' };
  assert.match(String(await quedo(julian, { ...fin, ...en(leida()) })), /sólo quien revisa/);
  assert.equal(await quedo(rosa, { ...fin, ...en(leida()) }), 'aplicada');
  const { terminada } = luis.leer('calidad.json').ejercicios[2026];
  assert.deepEqual([terminada.nombre, terminada.a_distancia], ['Rosa Peña', true]);
  // Hasta que se feche no decide por su equipo: tampoco su lista de auditorías le cuenta lo que espera a los demás.
  await julian.bajar();
  assert.deepEqual(copia('RESUMEN.json').te_espera.calidad, { revisor: 'titular' });
  // El equipo lo lee en su panel.
  assert.equal(luis.rastro().at(-1).texto, fin.texto);
  // Si después trabaja en ella ya no la revisa: decide como los demás.
  const avance = luis.leer('avance.json');
  avance.ejercicios[2026].papeles.push({
    rubro: '500',
    nombre: 'Fondo',
    estado: 'revisado',
    aprobacion: { quien: 'Rosa Peña', fecha: '2026-10-09T18:00:00.000Z' },
  });
  luis.escribir('avance.json', avance);
  assert.equal(await quedo(rosa, { ...asi, objeto: { pendiente: 'P2' } }), 'aplicada');
});

test('lo que terminó quien la revisa vale si fue antes de que escogieran a otra persona; si fue después, se le dice a quién', async () => {
  for (const [cambian, estado, dice] of [
    ['después', 'aplicada', undefined],
    ['antes', 'no_aplicada', /Julián Ortega ya había decidido que la revise Marta Ríos/],
  ] as const) {
    const luis = await laQueLlevaLuis(`cambian ${cambian}`);
    conAsuntos(luis);
    const julian = await quienMira(luis, 'nube-socio.json');
    const leida = (): Dicho =>
      JSON.parse(readFileSync(join(julian.carpeta, 'calculado/calendario.json'), 'utf8')).calidad;
    const en = () => ({ vio: { huella: leida().huella } });
    const lleva = { tipo: 'calidad_decidir', objeto: { lleva: 'si', revisor: 'titular' } };
    await julian.decidir({ ...lleva, razon: RAZON, ...en() });
    await luis.aplicar();
    await luis.correr('auditorias.py', ['anunciar', '--trabajo', luis.trabajo, '--json']);
    await julian.bajar();
    const rosa = await quienMira(luis, 'nube.json', julian);
    // En su compu, Julián escoge a otra persona sin saber si Rosa ya terminó.
    const cambiar = () => {
      const guion = `
import sys
from pathlib import Path
from equipo.en_comun import calidad as en_comun
from expediente import calidad
from expediente.tiempos import ahora
casa = Path(sys.argv[1])
antes = calidad.del_ano(casa, "2026")["decision"]
marta = {"persona_id": "p9", "nombre": "Marta Ríos"}
en_comun.poner(casa, "2026", {"calidad/decision": (antes, {**antes, "revisor": marta, "fecha": ahora()})})`;
      assert.equal(python(['-c', guion, luis.trabajo]).salida, '');
    };
    if (cambian === 'antes') cambiar();
    const fin = { tipo: 'calidad_terminar', objeto: {}, texto: 'Vi los juicios: nada preocupa.' };
    const { id } = await rosa.decidir({ ...fin, ...en() });
    if (cambian === 'después') cambiar();
    await luis.correr('auditorias.py', ['anunciar', '--trabajo', luis.trabajo, '--json']);
    await luis.aplicar();
    const { resultado } = await rosa.como(id);
    assert.equal(resultado.estado, estado, resultado.por_que);
    if (dice) assert.match(resultado.por_que, dice);
    await julian.bajar();
    assert.equal(leida().situacion, estado === 'aplicada' ? 'terminada' : 'en_revision');
  }
});

/** Lo que no toma el lugar de otra decisión: se suma, o lo que se decide ya no está y se dice. */
const UNA_SOLA_VEZ = [
  ...['aprobar', 'cambio_papel', 'volver_a_pedir', 'pedir_papel', 'pedir_al_asistente'],
  ...['asi_pendiente', 'platica_pendiente', 'contestar', 'asi_periodo', 'asi_materialidad'],
  ...['autorizar', 'no_autorizar', 'pedir', 'socio_firma', 'calidad_revisar', 'calidad_terminar'],
];

test('lo que el socio decidió a distancia vale en las demás compus, y su decisión no sirve para otra cosa', async () => {
  const luis = await laQueLlevaLuis('todas');
  conAsuntos(luis);
  const ana = compusDe(casa)('todas', 'nube-encargada.json');
  const { empresa, ejercicios } = luis.leer('alta.json');
  const suyo = { ...ejercicios[2026], carpetas: { equipo: ana.equipo } };
  ana.escribir('alta.json', { empresa, ejercicios: { 2026: suyo } });
  const correr = async ({ opciones }: Pick<Compu, 'opciones'>, ...args: string[]) =>
    (await programaAparte(args[0]!, args.slice(1), opciones)).dicho;
  const traer = (una: Pick<Compu, 'opciones'>) =>
    correr(una, 'en_equipo.py', 'traer', '--json', '--espera', '20');
  const llevar = async () => {
    await traer(luis);
    cpSync(luis.equipo, ana.equipo, { recursive: true });
    return traer(ana);
  };
  const aprobacion = { quien: 'Ana Solís', fecha: '2026-10-09T18:00:00.000Z' };
  const avance = luis.leer('avance.json');
  const papel = { rubro: '500', nombre: 'Negocio en marcha', estado: 'revisado', corrida: 'c1' };
  avance.ejercicios[2026].papeles.push({ ...papel, aprobacion });
  luis.escribir('avance.json', avance);
  const ajuste = ['Merma', '5101', '1201', 5e6, -5e6, 'No lo aceptó'];
  conAjustes(luis.trabajo, 'Negocio en marcha (500)', 'c1', [ajuste]);
  for (const una of [luis, ana]) {
    await correr(una, 'sellos.py', 'recibir');
    await traer(una);
  }
  const senales = [{ texto: 'El dueño decide todo.', fuente: 'la entrevista' }];
  const entrada = { senales, recomienda: 'sustantivo', por_que: 'Se cubre con pruebas.' };
  const proponer = ['proponer', '--desde', '-'];
  assert.equal(
    (await programaAparte('auditable.py', proponer, { ...luis.opciones, entrada })).falla,
    null,
  );
  const concluye = { concluye: 'sin_duda', evaluacion_de: 'x', evaluacion_hasta: '2027-12-31' };
  const concluir = { ...luis.opciones, entrada: concluye };
  assert.equal(
    (await programaAparte('marcha.py', ['concluir', '--desde', '-'], concluir)).falla,
    null,
  );
  const julian = await quienMira(luis, 'nube-socio.json');
  for (const tipo of ['asi_periodo', 'asi_materialidad'])
    assert.equal((await julian.decidir({ tipo, objeto: {} })).falla, undefined);
  // Con la de Luis apagada, en la de Ana se decide otro periodo: lo de antes, que llega después, no le gana.
  const preliminar = { desde: '2026-01', hasta: '2026-09', corte: '2026-09-30' };
  const final = { desde: '2026-10', hasta: '2026-12', cierre: '2026-12-31' };
  const otro = { ...ana.opciones, entrada: { preliminar, final } };
  const decidirlo = ['decidir', '--quien=Ana Solís', '--desde', '-'];
  assert.equal((await programaAparte('visitas.py', decidirlo, otro)).falla, null);
  await luis.aplicar();
  assert.deepEqual((await llevar()).esperan, []);
  const { visitas } = ana.leer('avance.json').ejercicios[2026];
  assert.deepEqual([visitas.decidida.preliminar, visitas.abierta], [preliminar, 'preliminar']);
  const decidida = () => ana.leer('pendientes.json').materialidades[2026];
  assert.deepEqual([decidida().global, decidida().quien], [1_200_000, 'Julián Ortega']);
  // Lo que propuso el asistente de una detiene la fecha en todas, y se decide viendo la copia de cualquiera.
  const enLaDeAna = await correr(ana, 'calendario.py', 'visor');
  assert.match(enLaDeAna.antes_de_firmar.impide.join(), /si la auditoría se puede hacer/);
  await julian.bajar();
  const { calidad, auditable, marcha, incorrecciones } = JSON.parse(
    readFileSync(join(julian.carpeta, 'calculado/calendario.json'), 'utf8'),
  );
  assert.equal(enLaDeAna.auditable.huella, auditable.huella);
  const en = ({ huella }: Dicho) => ({ razon: RAZON, vio: { huella } });
  const planeacion = { tipo: 'aprobar_planeacion', objeto: {}, ...en(calidad.planeacion) };
  assert.equal((await julian.decidir(planeacion)).error, undefined);
  const noAcepta = { tipo: 'auditable', objeto: { salida: 'no_aceptar' }, ...en(auditable) };
  assert.equal((await julian.decidir(noAcepta)).error, undefined);
  const concluyo = { tipo: 'marcha_concluir', objeto: { como: 'asi' }, ...en(marcha) };
  assert.equal((await julian.decidir(concluyo)).error, undefined);
  const sinCorregir = { tipo: 'incorrecciones_concluir', objeto: {}, ...en(incorrecciones) };
  assert.equal((await julian.decidir(sinCorregir)).error, undefined);
  await luis.aplicar();
  assert.deepEqual((await llevar()).esperan, []);
  assert.equal(ana.leer('auditable.json').ejercicios[2026].decision.salida, 'no_aceptar');
  assert.equal(ana.leer('marcha.json').ejercicios[2026].socio.como, 'asi');
  assert.equal(ana.leer('incorrecciones.json').ejercicios[2026].socio.conclusion, RAZON);
  assert.equal(ana.leer('calidad.json').ejercicios[2026].planeacion.nombre, 'Julián Ortega');

  // Con la compu apagada cambia de parecer, y después otra vez, ya en persona: lo de en medio no pisa lo último.
  const DESPUES = 'Lo pensé mejor, con el equipo.';
  const equipo = { tipo: 'calidad_equipo', objeto: {}, ...en(calidad.equipo) };
  const noLleva = { tipo: 'calidad_decidir', objeto: { lleva: 'no' }, ...en(calidad) };
  const enMedio: [Dicho, string[], Dicho][] = [
    [noLleva, ['calidad.py', 'decidir', '--lleva=si', '--revisor=titular'], calidad],
    [equipo, ['calidad.py', 'equipo'], calidad.equipo],
    [sinCorregir, ['incorrecciones.py', 'concluir'], incorrecciones],
    [
      { ...noAcepta, objeto: { salida: 'salvedad' } },
      ['auditable.py', 'decidir', '--salida=sustantivo'],
      auditable,
    ],
    [concluyo, ['marcha.py', 'socio', '--como=aparta'], marcha],
    [planeacion, ['calidad.py', 'planeacion'], calidad.planeacion],
  ];
  // La que alguien agregue va en uno de los dos lugares.
  const todas = `from distancia.decisiones.hacer import HACER; print(*HACER)`;
  assert.deepEqual(
    python(['-c', todas]).salida.trim().split(' ').sort(),
    [...UNA_SOLA_VEZ, ...enMedio.map(([{ tipo }]) => tipo)].sort(),
  );
  const suya = compusDe(casa)('todas', 'nube-socio.json').opciones;
  const enPersona = { opciones: { ...suya, cwd: luis.trabajo } };
  const deAntes: string[] = [];
  for (const [dicha, args, { huella }] of enMedio) {
    deAntes.push((await julian.decidir(dicha)).id);
    await correr(enPersona, ...args, `--razon=${DESPUES}`, `--vio=${huella}`);
  }
  await luis.aplicar();
  const { decisiones } = await julian.mias();
  for (const { resultado } of decisiones.filter((una: Dicho) => deAntes.includes(una.id)))
    assert.match(String(resultado.por_que), /Julián Ortega lo decidió otra vez después/);
  assert.equal(luis.leer('auditable.json').ejercicios[2026].decision.razon, DESPUES);
  // Y de lejos lo puede cambiar otra vez.
  for (const dicha of [noAcepta, concluyo, planeacion, equipo, sinCorregir])
    await julian.decidir(dicha);
  await luis.aplicar();
  assert.equal(luis.leer('auditable.json').ejercicios[2026].decision.salida, 'no_aceptar');

  // Lo que dejó en una compu sin internet tampoco pisa lo que decidió después en otra: la nube lo sabe al último.
  const otra = await quienMira(luis, 'nube-socio.json', { compu: 'otra' });
  nube.falla = 'sin-nube';
  const { id: sinRed } = await julian.decidir({ ...noAcepta, objeto: { salida: 'salvedad' } });
  nube.falla = 'bien';
  await otra.decidir({ ...noAcepta, objeto: { salida: 'sustantivo' } });
  await luis.aplicar();
  await julian.mias();
  const { firmas = {} } = nube.datos.despacho;
  Object.values(firmas).at(-1)![0]!.fecha = new Date(Date.now() + 86_400_000).toISOString();
  await luis.aplicar();
  assert.match((await julian.como(sinRed)).resultado.por_que, /lo decidió otra vez después/);
  assert.equal(luis.leer('auditable.json').ejercicios[2026].decision.salida, 'sustantivo');

  // Y lo que marca quien revisa su calidad.
  const leida = async () => {
    await julian.bajar();
    const suyo = readFileSync(join(julian.carpeta, 'calculado/calendario.json'), 'utf8');
    return JSON.parse(suyo).calidad;
  };
  const lleva = { tipo: 'calidad_decidir', objeto: { lleva: 'si', revisor: 'titular' } };
  assert.equal((await julian.decidir({ ...lleva, ...en(await leida()) })).error, undefined);
  await luis.aplicar();
  await correr(luis, 'auditorias.py', 'anunciar', '--trabajo', luis.trabajo, '--json');
  const { huella } = (await leida()).puntos[0];
  const rosa = await quienMira(luis, 'nube.json', julian);
  const punto = { tipo: 'calidad_revisar', objeto: { punto: 'materialidad' }, texto: 'La vi' };
  assert.equal((await rosa.decidir({ ...punto, vio: { huella } })).error, undefined);
  await luis.aplicar();
  assert.deepEqual((await llevar()).esperan, []);
  const [visto] = (await correr(ana, 'calendario.py', 'visor')).calidad.puntos;
  const { quien, nota } = visto.revisiones[0];
  assert.deepEqual([visto.estado, quien, nota], ['revisado', 'Rosa Peña', 'La vi']);
  // La termina en una compu, y lo que cambie después se sabe también en la otra.
  const fin = { tipo: 'calidad_terminar', objeto: {}, texto: 'Lo vi todo y nada me preocupa.' };
  const vio = { huella: (await leida()).huella };
  assert.equal((await rosa.decidir({ ...fin, vio })).error, undefined);
  await luis.aplicar();
  assert.deepEqual((await llevar()).esperan, []);
  const conAna = async () => {
    await correr(luis, 'del_equipo.py', 'vuelta', '--con-espera', '--trabajo', luis.trabajo);
    cpSync(luis.equipo, ana.equipo, { recursive: true });
    await correr(ana, 'del_equipo.py', 'vuelta', '--con-espera', '--trabajo', ana.trabajo);
    return (await correr(ana, 'calendario.py', 'visor')).calidad;
  };
  const { situacion, cambio_despues: cambio } = await conAna();
  assert.deepEqual([situacion, cambio], ['terminada', null]);
  conAjustes(luis.trabajo, 'Negocio en marcha (500)', 'c1', [ajuste, ajuste]);
  // Con un cambio en su avance, su compu vuelve a dejar cómo va.
  luis.escribir('avance.json', luis.leer('avance.json'));
  assert.match((await conAna()).cambio_despues, /cambios en las incorrecciones sin corregir$/);

  const OTRA_VEZ = `
import json, sys
from pathlib import Path
from cimientos.nube import acceso
from equipo.entre_compus import firmado
from equipo.entre_compus.notas import esta_compu
suyo = acceso.leer()
ruta = next(Path(sys.argv[1]).glob(f"Varemo (para el equipo)/2026/{esta_compu(suyo)}/*/en_comun.json"))
dicho = firmado.leer(ruta, suyo.llave)
dicho["lugares"]["materialidad/decidida"]["vale"] = json.loads(sys.argv[2])
firmado.escribir(ruta, suyo.llave, dicho)`;
  const version = () =>
    ana.leer('en_comun.json').ejercicios[2026].lugares['materialidad/decidida'].vale;
  const despues = (hora: string) => new Date(Date.parse(hora) + 60_000).toISOString();
  const forjar = async (vale: Dicho, valor: object) => {
    const suya = { ...vale, valor: { ...vale.valor, ...valor }, cuando: despues(version().cuando) };
    const args = ['-c', OTRA_VEZ, luis.equipo, JSON.stringify(suya)];
    assert.equal(python(args, { entorno: luis.entorno }).salida, '');
    cpSync(luis.equipo, ana.equipo, { recursive: true });
    return (await traer(ana)).esperan;
  };
  const primera = version();
  assert.deepEqual(await forjar(primera, { global: 9e6 }), ['materialidad/decidida']);
  assert.deepEqual(decidida(), primera.valor);

  // Decidió otra: con la de antes tampoco se le regresa.
  const otras = ['--global=900000', '--ejecucion=600000', '--trivial=40000', '--base=Activos'];
  await correr(luis, 'pendientes.py', 'materialidad', ...otras);
  await julian.bajar();
  await julian.decidir({ tipo: 'asi_materialidad', objeto: {} });
  await luis.aplicar();
  assert.deepEqual((await llevar()).esperan, []);
  assert.equal(decidida().global, 900_000);
  assert.deepEqual(await forjar(primera, {}), ['materialidad/decidida']);
  assert.equal(decidida().global, 900_000);

  // Quién firma también; y lo que decidió antes de que alguien pusiera a otro ya no.
  const firma = { tipo: 'socio_firma', objeto: { persona: 'titular', nombre: 'Rosa Peña' } };
  const { id } = await julian.decidir(firma);
  await correr(luis, 'alta.py', 'socio', '--persona=p1', '--quien=Luis');
  await luis.aplicar();
  assert.match((await julian.como(id)).resultado.por_que, /Luis Mora ya puso a Julián Ortega/);
  await julian.decidir(firma);
  await luis.aplicar();
  assert.deepEqual((await llevar()).esperan, []);
  assert.equal(ana.leer('alta.json').ejercicios[2026].socio_firma.persona_id, 'titular');
});
