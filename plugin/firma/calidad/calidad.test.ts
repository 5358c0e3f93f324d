import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { programa, python } from '../../de-prueba.ts';
import {
  auditoriaPorFirmar,
  conAjustes,
  conLoDeOtra,
  conMaterialidad,
  conNube,
  type Dicho,
  sinLoDeTodas,
} from '../de-prueba.ts';

let nube: Awaited<ReturnType<typeof conNube>>;
before(async () => {
  nube = await conNube();
});
after(() => nube.cerrar());

// Julián la firma; Rosa es la otra socia del despacho.
const JULIAN = 'nube-socio.json';
const ROSA = 'nube.json';
const ANA = 'nube-encargada.json';
const RAZON = '--Es su primer año y conviene otra mirada';
const CONCLUSION = 'Vi los riesgos, la materialidad y lo que se concluyó; nada me preocupa.';
const BANCOS = { nombre: 'Bancos', rubro: '500', estado: 'listo' };

function auditoria() {
  const suya = auditoriaPorFirmar([BANCOS]);
  const anterior = { audito: 'otro', fuente: 'La carta', quien: 'Ana' };
  suya.dejar('saldos_iniciales', { version: 1, ejercicios: { 2026: { anterior } } });
  const materialidad = (global: number) => conMaterialidad(suya.cwd, global);
  materialidad(1_250_000);
  suya.correr('sellos.py', ['recibir']);
  const hoy = (): Dicho => suya.calendario().calidad;
  /** Lo que no deja fechar, además de los saldos iniciales de su primer año. */
  const impide = (): string[] =>
    sinLoDeTodas(suya.calendario().antes_de_firmar.impide).filter(
      frase => !frase.includes('saldos iniciales'),
    );
  /** Contesta por qué no, o null si quedó. Sin `vio`, es lo que se ve hoy. */
  const decidir = async (compu: string, accion: string, dicho: Record<string, string>) => {
    const vista = () => {
      const calidad = hoy();
      const parte = accion === 'revisar' ? calidad.puntos[1] : (calidad[accion] ?? calidad);
      return parte.huella as string;
    };
    const opciones = Object.entries({ ...dicho, vio: dicho.vio ?? vista() });
    const args = opciones.map(([opcion, valor]) => `--${opcion}=${valor}`);
    return (await nube.decidir(suya.cwd, compu, 'calidad.py', [accion, ...args])).falla;
  };
  return { ...suya, decidir, hoy, impide, materialidad };
}

const conElCaso = (cwd: string, que: string): string => {
  const guion = `
from datetime import date
from pathlib import Path
from firma.caso import Caso
caso = Caso(Path("."), "2026", date(2027, 3, 29))
${que}`;
  return python(['-c', guion], { cwd }).salida.trim();
};

const preguntaAlFechar = (cwd: string): string =>
  conElCaso(cwd, 'from firma.por_preguntar import dicho\nprint(dicho(caso, caso.hoy))');

function inspeccion(cwd: string, ...mas: string[]): Dicho {
  const args = ['inspeccion', `--trabajo=${cwd}`, '--json', ...mas];
  const { dicho, falla } = programa('calidad_despacho.py', args);
  assert.equal(falla, null);
  return dicho;
}

const LLEVA = { lleva: 'si', revisor: 'titular', razon: RAZON };

test('sin decidir lo que se propone, o sin que la termine quien la revisa, el informe no se fecha', async () => {
  const { calendario, correr, cwd, decidir, dejar, hoy, impide, leer, materialidad } = auditoria();
  assert.match(impide()[0]!, /decida si lleva revisión de calidad/);

  assert.match(
    (await decidir(ROSA, 'decidir', { ...LLEVA, vio: '9f' }))!,
    /sólo el socio que firma/,
  );
  assert.match((await decidir(JULIAN, 'decidir', { ...LLEVA, vio: '9f' }))!, /Cambió desde/);
  assert.match((await decidir(JULIAN, 'decidir', { ...LLEVA, revisor: 'p1' }))!, /firma esta aud/);
  assert.match(
    (await decidir(JULIAN, 'decidir', { ...LLEVA, revisor: 'p2', vio: '9f' }))!,
    /ya no es socia/,
  );
  assert.equal(await decidir(JULIAN, 'decidir', LLEVA), null);
  assert.match(impide()[0]!, /Rosa Peña termine la revisión/);

  // Quien firma no se revisa solo, y lo que el asistente escriba no cuenta.
  const fin = { conclusion: CONCLUSION };
  assert.match((await decidir(JULIAN, 'terminar', { ...fin, vio: '9f' }))!, /sólo quien revisa/);
  const escrito = leer('calidad');
  escrito.ejercicios[2026].decision.lleva = 'no';
  dejar('calidad', escrito);
  assert.equal(hoy().situacion, 'en_revision');
  rmSync(join(cwd, '_control/calidad.json'));
  assert.equal(hoy().situacion, 'en_revision');

  assert.equal(await decidir(ROSA, 'revisar', { punto: 'riesgos', nota: '' }), null);
  assert.equal(hoy().puntos[1].estado, 'revisado');
  // Con otra materialidad, su conclusión sería de algo que no leyó.
  const vio = hoy().huella;
  materialidad(2_500_000);
  assert.match((await decidir(ROSA, 'terminar', { ...fin, vio }))!, /Cambió desde/);
  assert.equal(await decidir(ROSA, 'terminar', fin), null);
  const calidad = hoy();
  assert.deepEqual([calidad.situacion, calidad.terminada.sin_marcar.length], ['terminada', 9]);
  assert.deepEqual(impide(), []);
  const no = { lleva: 'no', razon: RAZON, vio: calidad.huella };
  assert.match((await decidir(JULIAN, 'decidir', no))!, /ya se terminó/);

  materialidad(3_000_000);
  assert.match(calendario().antes_de_firmar.mas.at(-1), /después .* cambios en la materialidad/);

  // Queda en su legajo, con quién la hizo y lo que concluyó.
  const equipo = join(cwd, 'equipo');
  mkdirSync(equipo);
  const { ejercicios, ...alta } = leer('alta');
  const conEquipo = { ...ejercicios[2026], carpetas: { equipo } };
  dejar('alta', { ...alta, ejercicios: { 2026: conEquipo } });
  const avance = leer('avance');
  avance.ejercicios[2026].visitas = { abierta: 'final' };
  dejar('avance', avance);
  const insistio = `
from pathlib import Path
from expediente import sellos
una = {"id": "C1", "ejercicio": "2026", "que": "Quitar un ajuste", "estado": "espera_socio", "insiste": {"fecha": "2027-02-01"}}
sellos.de_otra_compu(Path("."), "corregir", "Raúl", una)`;
  assert.equal(python(['-c', insistio], { cwd }).salida, '');
  assert.equal(correr('legajo.py', ['armar']).falla, null);
  const dice = 'import sys, docx; print(*(p.text for p in docx.Document(sys.argv[1]).paragraphs))';
  const suyo = join(equipo, 'Legajo 2026 (Varemo)/Cierre del encargo/Calidad del encargo.docx');
  const constancia = python(['-c', dice, suyo]).salida;
  for (const uno of [
    /Lo decidió Julián Ortega el/,
    /La terminó Rosa Peña el/,
    /riesgos.+lo revisó Rosa/i,
    // Su número es del panel.
    /Una vez se insistió contra un aviso del asistente\. /,
  ])
    assert.match(constancia, uno);
  assert.ok(constancia.includes(CONCLUSION));
});

test('quien aprueba un papel ya no la puede revisar; decidir que no vale mientras no se sepa algo más', async () => {
  const { aprobado, cwd, decidir, dejar, hoy, impide } = auditoria();
  assert.equal(await decidir(JULIAN, 'decidir', { lleva: 'no', razon: RAZON }), null);
  const calidad = hoy();
  assert.deepEqual([calidad.situacion, calidad.decision.contra_varemo], ['no_lleva', true]);
  assert.deepEqual(impide(), []);
  const carta = { id: 'O1', titulo: 'Sin conciliar', observado: 'Bancos', significativa: true };
  const sigue = { estado: 'sigue', que: 'Igual', prueba: 'Papel Bancos', fecha: '2027-02-01' };
  dejar('observaciones', {
    version: 1,
    ejercicios: { 2026: [{ ...carta, seguimiento: [sigue] }] },
  });
  const { propuesta, situacion } = hoy();
  assert.equal(situacion, 'por_decidir');
  assert.match(propuesta.texto, /ahora se sabe algo más.* sigue sin corregirse/);

  assert.equal(await decidir(JULIAN, 'decidir', LLEVA), null);
  // Lo que el asistente diga que pidió no la saca; ella misma no aprueba sin querer.
  const dice = { id: 'C1', ejercicio: '2026', que: 'Quitar un renglón', de: 'Rosa Peña' };
  dejar('correcciones', { version: 1, correcciones: [{ ...dice, estado: 'aviso' }] });
  assert.equal(hoy().situacion, 'en_revision');
  // Si se va del despacho sin terminarla, se escoge a alguien más.
  // Una lista de antes de que entrara al despacho no dice que se fue.
  dejar('independencia_anual', { socios: ['p1'], traido: '2026-01-01T18:00:00.000Z' });
  assert.equal(hoy().situacion, 'en_revision');
  dejar('independencia_anual', { socios: ['p1'] });
  assert.match(hoy().propuesta.texto, /Rosa Peña ya no puede revisarla: ya no es socio/);
  // Si se va quien la firma, nada de aquí espera que él lo decida.
  dejar('independencia_anual', { socios: ['titular'] });
  assert.deepEqual([hoy().socio_firma, hoy().firmaba], [null, 'Julián Ortega']);
  dejar('independencia_anual', { socios: ['p1', 'titular'] });
  const papel = ['--rubro', '500', '--nombre', 'Bancos', '--quien', 'Rosa'];
  const cuenta = { id: 'titular', nombre: 'Rosa Peña', rol: 'socio', titular: true };
  const suya = programa('avance.py', ['aprobar', ...papel], { cwd, cuenta });
  assert.match(suya.falla!, /Revisas la calidad/);
  const laRevisa = () =>
    conElCaso(
      cwd,
      'from firma.la_revisa import la_revisa; print(la_revisa(caso.trabajo, "2026", {"id": "titular"}))',
    );
  assert.equal(laRevisa(), 'True');
  // Si después la firma ella, sus papeles sí los aprueba.
  const firma = (persona: string) =>
    nube.decidir(cwd, ROSA, 'alta.py', [
      'socio',
      `--persona=${persona}`,
      '--quien=Rosa',
      `--razon=${RAZON}`,
    ]);
  assert.equal((await firma('titular')).falla, null);
  assert.match(hoy().propuesta.texto, /Rosa Peña ya no puede revisarla: firma esta auditoría/);
  const firmando = programa('avance.py', ['aprobar', ...papel], { cwd, cuenta });
  assert.match(firmando.falla!, /No encontré su entrega/);
  await firma('p1');
  aprobado({ ...BANCOS, corrida: '20270210-1' }, 'Rosa Peña');
  assert.match(hoy().propuesta.texto, /Rosa Peña ya no puede revisarla: está en el equipo/);
  assert.equal(laRevisa(), 'False');
  const fin = { conclusion: CONCLUSION, vio: '9f' };
  assert.match((await decidir(ROSA, 'terminar', fin))!, /ya no espera/);
});

/** Lo que Julián decidió en su compu, sin saber lo de ésta, como llega de ella. */
function llegaDeOtra(cwd: string, fecha: string, revisor?: object): void {
  const suya = revisor ? { lleva: 'si', revisor } : { lleva: 'no' };
  const decision = { ...suya, razon: RAZON, nombre: 'Julián Ortega', persona_id: 'p1', fecha };
  const guion = `
import json, sys
from pathlib import Path
from equipo.en_comun import calidad as en_comun
from expediente import calidad
casa, decision = Path(sys.argv[1]), {**json.loads(sys.argv[2]), "sabia": {}}
antes = calidad.del_ano(casa, "2026").get("decision")
assert en_comun.poner(casa, "2026", {"calidad/decision": (antes, decision)})`;
  const { codigo, salida } = python(['-c', guion, cwd, JSON.stringify(decision)]);
  assert.equal(codigo, 0, salida);
}

/** Lo que Julián, en la compu que sea, decidió y no valió. */
const loQueNoValio = (cwd: string, quien: string): string => {
  const guion = `
import sys
from pathlib import Path
from equipo.sin_valer import lo_de
print(*(f"{una['titulo']}: {una['razon']}" for una in lo_de(Path("."), "2026", {"compu": "0a", "persona": sys.argv[1]}, [])))`;
  return python(['-c', guion, quien], { cwd }).salida.trim();
};

test('la revisión que terminó sigue terminada aunque quien firma, sin saberlo, haya escogido otra cosa; a quien reemplazó antes, no le vale', async () => {
  const marta = { persona_id: 'p9', nombre: 'Marta Ríos' };
  const unMinuto = (fecha: string, minutos: number) =>
    new Date(Date.parse(fecha) + minutos * 60_000).toISOString();
  for (const [revisor, minutos, queda, yaNo] of [
    [marta, 1, 'terminada', /^Que Marta Ríos revise.*: Rosa Peña ya la había terminado$/],
    [undefined, 1, 'terminada', /^Que no lleve .*: Rosa Peña ya la había terminado$/],
    [marta, -1, 'en_revision', /^$/],
  ] as const) {
    const { cwd, decidir, hoy } = auditoria();
    assert.equal(await decidir(JULIAN, 'decidir', LLEVA), null);
    assert.equal(await decidir(ROSA, 'terminar', { conclusion: CONCLUSION }), null);
    const { ejercicios } = JSON.parse(readFileSync(join(cwd, '_control/calidad.json'), 'utf8'));
    llegaDeOtra(cwd, unMinuto(ejercicios[2026].terminada.fecha, minutos), revisor);
    const { situacion, decision } = hoy();
    const quien = queda === 'terminada' ? 'Rosa Peña' : 'Marta Ríos';
    assert.deepEqual([situacion, decision.revisor.nombre], [queda, quien]);
    assert.match(loQueNoValio(cwd, 'Julián Ortega'), yaNo);
    const aRosa = loQueNoValio(cwd, 'Rosa Peña');
    assert.match(aRosa, queda === 'terminada' ? /^$/ : /^Terminar la revisión.*Marta Ríos/);
  }
});

test('el informe que se fechó sin saber que ya la revisaba alguien se queda fechado, y la revisión se termina antes de cerrar', async () => {
  const rosa = { persona_id: 'titular', nombre: 'Rosa Peña' };
  const fechar = `
from pathlib import Path
from expediente import avance, legajo
fechado = {"fecha": "2027-03-28", "quien": "Ana Solís", "anotado": "2027-03-28T18:00:00.000Z"}
with avance.cambiar(Path("."), "2026") as del_ano:
    legajo.anotar(Path("."), "2026", del_ano, "fechar", "Ana Solís", {"fechado": fechado})`;
  const laDe = (decidida: string) => {
    const suya = auditoria();
    assert.equal(python(['-c', fechar], { cwd: suya.cwd }).codigo, 0);
    llegaDeOtra(suya.cwd, decidida, rosa);
    return suya;
  };
  const cerrar = ({ correr }: ReturnType<typeof auditoria>) =>
    correr('legajo.py', ['cerrar', '--quien=Ana', '--ejercicio=2026']).falla!;
  const antes = laDe('2027-03-28T17:59:00.000Z');
  const { calendario, cwd, decidir, hoy } = antes;
  assert.deepEqual([hoy().situacion, hoy().fechado, hoy().abierta], ['en_revision', true, true]);
  const porque =
    /Julián Ortega ya había decidido que Rosa Peña.*la fecha se queda.*falta que la termine/;
  for (const dice of [
    calendario().legajo.queda,
    calendario().antes_de_firmar.mas.join(),
    cerrar(antes),
  ])
    assert.match(dice, porque);
  // Lo demás se queda como se fechó.
  assert.match((await decidir(JULIAN, 'equipo', { razon: RAZON }))!, /ya se fechó/);
  assert.equal(await decidir(JULIAN, 'decidir', LLEVA), null);
  assert.equal(hoy().abierta, true, 'decidida otra vez, sigue abierta');
  assert.equal(await decidir(ROSA, 'terminar', { conclusion: CONCLUSION }), null);
  assert.deepEqual([hoy().situacion, hoy().abierta], ['terminada', false]);
  assert.doesNotMatch(cerrar(antes), /revisi/);
  assert.equal(loQueNoValio(cwd, 'Julián Ortega'), '');

  // Con el legajo ya cerrado sólo se dice.
  const cerrada = laDe('2027-03-28T17:59:00.000Z');
  const cierra = `
from pathlib import Path
from expediente import avance, legajo
with avance.cambiar(Path("."), "2026") as del_ano:
    legajo.anotar(Path("."), "2026", del_ano, "cerrar", "Ana Solís", {"cerrado": "2027-03-29T18:00:00.000Z", "cerro": "Ana Solís"})`;
  assert.equal(python(['-c', cierra], { cwd: cerrada.cwd }).codigo, 0);
  assert.equal(cerrada.hoy().abierta, false);
  assert.match(cerrada.hoy().sin_ella, /el legajo se cerró sin terminarla$/);

  // La que se decidió después no cambia la fecha ni la espera nadie: a quien la decidió se le dice.
  const despues = laDe('2027-03-28T18:01:00.000Z');
  assert.equal(despues.hoy().abierta, false);
  assert.doesNotMatch(cerrar(despues), /revisi/);
  assert.match(loQueNoValio(despues.cwd, 'Julián Ortega'), /el informe ya se había fechado$/);
});

test('el titular que no ha dicho cómo se llama revisa con el nombre que ven los demás, y no lo de su equipo', async t => {
  const { decidir, hoy, impide } = auditoria();
  const { nombre } = nube.titular;
  nube.titular.nombre = '';
  t.after(() => {
    nube.titular.nombre = nombre;
  });
  assert.equal(await decidir(JULIAN, 'decidir', LLEVA), null);
  assert.match(impide()[0]!, /falta que quien administra la licencia termine/);
  assert.equal(await decidir(ROSA, 'terminar', { conclusion: CONCLUSION }), null);
  assert.equal(hoy().terminada.quien, 'quien administra la licencia');

  const otra = auditoria();
  const personas = [{ id: 'titular', nombre: '' }];
  otra.dejar('independencia_anual', { anio: '2026', personas, lleva: personas[0] });
  assert.match((await otra.decidir(JULIAN, 'decidir', LLEVA))!, /está en el equipo/);
});

test('al cambiar de despacho, lo que firmaba o revisaba el titular de antes no es del de ahora', async () => {
  const firmada = auditoriaPorFirmar([BANCOS]);
  const firma = { persona_id: 'titular', nombre: 'Rosa Peña', puso: 'Rosa Peña' };
  firmada.dejar('alta', { empresa: 'Norte', ejercicios: { 2026: { socio_firma: firma } } });
  firmada.correr('sellos.py', ['recibir']);
  const revisada = auditoria();
  assert.equal(await revisada.decidir(JULIAN, 'decidir', LLEVA), null);
  for (const { cwd } of [firmada, revisada]) {
    const cambia = () => programa('alta.py', ['otro_despacho', '--trabajo', cwd]).falla;
    // Lo que ahora no se puede se intenta otra vez: mientras, quien ya se puso a firmarla no se quita.
    const estorba = join(cwd, '_control', 'independencia_anual.json');
    const alta = () => readFileSync(join(cwd, '_control', 'alta.json'), 'utf8');
    const antes = alta();
    mkdirSync(estorba);
    assert.ok(cambia());
    assert.equal(alta(), antes);
    rmSync(estorba, { recursive: true });
    assert.equal(cambia(), null);
  }
  for (const { dejar } of [firmada, revisada])
    dejar('independencia_anual', { socios: ['p1', 'titular'] });
  const { firmaba, socio_firma } = firmada.calendario().calidad;
  assert.deepEqual([socio_firma, firmaba], [null, 'Rosa Peña']);
  assert.match(revisada.hoy().propuesta.texto, /Rosa Peña ya no puede revisarla: ya no es socio/);
});

test('sin despacho la firma quien usa esa compu; ahí no se firma la de un despacho, ni en nombre de quien la firmaba en otra', () => {
  const sinFirma = { empresa: 'Sur', ejercicios: { 2026: {} } };
  const deAntes = { persona_id: 'p00000000', nombre: 'Pedro Ibáñez', puso: 'Pedro Ibáñez' };
  const nueva = (alta?: object, cuenta?: object, recibida = true) => {
    const suya = auditoriaPorFirmar([BANCOS]);
    if (alta) suya.dejar('alta', alta);
    if (recibida)
      assert.equal(programa('sellos.py', ['recibir'], { cwd: suya.cwd, cuenta }).falla, null);
    const laFirmo = (quien: string) =>
      suya.correr('alta.py', ['socio', '--persona=p00000000', `--quien=${quien}`]).falla;
    const decide = () => {
      const vio = `--vio=${suya.calendario().calidad.huella}`;
      return suya.correr('calidad.py', ['decidir', '--lleva=no', `--razon=${RAZON}`, vio]).falla;
    };
    /** Lo que sigue de un posible fraude, que sólo decide quien la firma. */
    const contesta = () => {
      const recomendacion = 'Avisarle al consejo';
      const suyo = { id: 'P1', ejercicio: '2026', estado: 'abierta', titulo: '¿Qué sigue?' };
      const pendientes = [{ ...suyo, resuelve: 'socio', recomendacion }];
      suya.dejar('pendientes', { version: 1, materialidades: {}, pendientes });
      const entrada = { eleccion: 'asi', quien: 'Luis Mora', recomendacion };
      return programa('pendientes.py', ['contestar', '--id=P1', '--desde', '-'], {
        cwd: suya.cwd,
        entrada,
      }).falla;
    };
    const loDecidio = () => suya.calendario().calidad.decision.quien;
    const impide = () => suya.calendario().antes_de_firmar.impide.join();
    const entra = () => suya.dejar('independencia_anual', { socios: ['p1'] });
    return { contesta, decide, entra, impide, laFirmo, loDecidio };
  };
  const ana = { id: 'p2', nombre: 'Ana Solís', rol: 'encargado' };
  for (const deUnDespacho of [nueva(), nueva(sinFirma, ana)])
    for (const falla of [deUnDespacho.laFirmo('Luis Mora'), deUnDespacho.contesta()])
      assert.match(falla!, /es de un despacho/);

  const propia = nueva(sinFirma);
  assert.equal(propia.contesta(), null);
  assert.deepEqual([propia.laFirmo('Eva Luna'), propia.decide()], [null, null]);
  const dePedro = { empresa: 'Sur', ejercicios: { 2026: { socio_firma: deAntes } } };
  const llego = nueva(dePedro);
  for (const una of [llego, nueva(dePedro, undefined, false)])
    assert.match(una.decide()!, /llegó de otra compu, donde la firmaba Pedro Ibáñez/);
  assert.match(llego.impide(), /Pedro Ibáñez la firmaba en otra compu: falta decir quién firma/);
  assert.deepEqual([llego.laFirmo('Eva Luna'), llego.decide()], [null, null]);
  assert.doesNotMatch(llego.impide(), /quién firma/);
  assert.deepEqual([propia.loDecidio(), llego.loDecidio()], ['Eva Luna', 'Eva Luna']);
  // Si entra a un despacho puede ser uno de sus socios: sólo falta decirlo otra vez.
  propia.entra();
  assert.match(propia.impide(), /^falta decir quién firma/);
});

test('sin despacho la revisa alguien de fuera: quien la firma anota lo que revisó y lo que concluyó, con su nombre', () => {
  const suya = auditoriaPorFirmar([BANCOS]);
  suya.dejar('alta', { empresa: 'Sur', ejercicios: { 2026: {} } });
  assert.equal(suya.correr('sellos.py', ['recibir']).falla, null);
  const quien = ['socio', '--persona=p00000000', '--quien=Eva Luna'];
  assert.equal(suya.correr('alta.py', quien).falla, null);
  const hoy = (): Dicho => suya.calendario().calidad;
  const decide = (revisor: string) => {
    const dicho = ['--lleva=si', `--revisor=${revisor}`, `--razon=${RAZON}`];
    return suya.correr('calidad.py', ['decidir', ...dicho, `--vio=${hoy().huella}`]).falla;
  };
  assert.match(decide('')!, /quién la revisa/);
  assert.match(decide('Eva Luna')!, /Eva Luna no puede revisarla: está en el equipo/);
  assert.equal(decide('Rosa Peña'), null);
  const impide = () => suya.calendario().antes_de_firmar.impide.join();
  assert.match(impide(), /falta que Rosa Peña termine la revisión/);
  const punto = ['revisar', '--punto=riesgos', `--vio=${hoy().puntos[1].huella}`];
  assert.equal(suya.correr('calidad.py', punto).falla, null);
  const fin = ['terminar', `--conclusion=${CONCLUSION}`, `--vio=${hoy().huella}`];
  assert.equal(suya.correr('calidad.py', fin).falla, null);
  const { situacion, terminada, puntos } = hoy();
  assert.deepEqual(
    [situacion, terminada.quien, terminada.anoto, puntos[1].estado, terminada.sin_marcar.length],
    ['terminada', 'Rosa Peña', 'Eva Luna', 'revisado', 9],
  );
  assert.doesNotMatch(impide(), /revisión de calidad/);
});

test('la planeación se aprueba como está, y mientras no corre lo que prueba saldos', async () => {
  const { cwd, decidir, dejar, hoy, materialidad } = auditoria();
  const espera = () => {
    const guion = `
import sys
from expediente.planeacion import espera
print([espera(sys.argv[1], "2026", rubro) for rubro in ("500", "GENERALES")])`;
    return python(['-c', guion, cwd]).salida.trim();
  };
  assert.equal(espera(), '[False, False]');
  dejar('politicas', { aprobar_planeacion: true });
  assert.equal(espera(), '[True, False]');
  const vio = hoy().planeacion.huella;
  materialidad(2_500_000);
  assert.match((await decidir(JULIAN, 'planeacion', { razon: RAZON, vio }))!, /Cambió desde/);
  assert.match(
    (await decidir(ANA, 'planeacion', { razon: RAZON, vio }))!,
    /sólo el socio que firma/,
  );
  assert.equal(await decidir(JULIAN, 'planeacion', { razon: RAZON }), null);
  assert.deepEqual([espera(), hoy().planeacion.vigente], ['[False, False]', true]);
  materialidad(900_000);
  assert.deepEqual([espera(), hoy().planeacion.cambio], ['[True, False]', true]);

  // Con el informe fechado ya nadie la aprueba: lo que se corrija de un papel no la espera.
  const fechar = `
import sys
from pathlib import Path
from expediente import avance, legajo
casa = Path(sys.argv[1])
with avance.cambiar(casa, "2026") as del_ano:
    legajo.anotar(casa, "2026", del_ano, "fechar", "Ana", {"fechado": {"fecha": "2027-03-28", "quien": "Ana"}})`;
  assert.equal(python(['-c', fechar, cwd]).codigo, 0);
  assert.equal(espera(), '[False, False]');
});

/** La deja de firmar Julián, a quien se puso ese mismo día, y sigue Rosa. */
function rotar(cwd: string): void {
  const guion = `
import sys
from pathlib import Path
from expediente import alta, firma, sellos
with alta.cambiar(Path(sys.argv[1])) as suya:
    suya["ejercicios"]["2026"]["socio_firma"]["desde"] = sellos.momento(Path(sys.argv[1]))["fecha"]
firma.poner(Path(sys.argv[1]), "2026", {"id": "titular", "nombre": "Rosa Peña"}, "Ana Solís", None)`;
  assert.equal(python(['-c', guion, cwd]).codigo, 0);
}

test('los años con el mismo socio los dice él, y su razón deja de proponer que la revise otro', async () => {
  const { cwd, decidir, hoy, correr } = auditoria();
  assert.match((await decidir(JULIAN, 'familiaridad', { razon: RAZON }))!, /no hay nada que/);
  const despues = { razon: RAZON, desde: '2030', vio: '9f' };
  assert.match((await decidir(JULIAN, 'equipo', despues))!, /qué año/);
  assert.equal(await decidir(JULIAN, 'equipo', { razon: RAZON, desde: '2018' }), null);
  const antes = hoy();
  assert.deepEqual([antes.equipo.vigente, antes.familiaridad.anos], [true, 9]);
  assert.match(antes.propuesta.texto, /lleva 9 años firmándola/);
  assert.equal(await decidir(JULIAN, 'familiaridad', { razon: RAZON }), null);

  const junta = ['junta', '--momento=riesgos', '--asistieron=Ana y Luis', '--quien=Ana'];
  const minuta = '--minuta=Ana vio pólizas raras.\n\nLuis las revisa.';
  assert.equal(correr('calidad.py', [...junta, minuta]).falla, null);
  const { familiaridad, juntas, propuesta } = hoy();
  assert.equal(familiaridad.salida, 'no_hace_falta');
  // En el legajo también se lee cuántos años son y qué decidió.
  const constancia = conElCaso(
    cwd,
    `
from firma.cierre.de_la_calidad import calidad
from firma.cierre.sabido import Sabido
from firma.visor import preguntar
preguntar(caso)
print(calidad(Sabido(caso))["markdown"])`,
  );
  assert.match(constancia, /lleva 9 años.+\n\nQue no hace falta rotar .+ lo decidió Julián Ortega/);
  assert.match(
    constancia,
    /Asistieron: Ana y Luis\.\n\nAna vio pólizas raras\.\n\nLuis las revisa/,
  );
  assert.doesNotMatch(propuesta.texto, /9 años/);
  assert.match(juntas.juntas[0].hecha.minuta, /raras\.\n\nLuis/);
  // Una sesión del asistente no es nadie.
  const sesion = { cwd, entorno: { VAREMO_VEDADO: '[]' } };
  assert.match(programa('calidad.py', [...junta, minuta], sesion).falla!, /una persona/);

  // Lo que dijo de nueve años no vale para diecisiete.
  for (const [desde, salida] of Object.entries({ 2010: null, 2018: 'no_hace_falta' })) {
    assert.equal(await decidir(JULIAN, 'equipo', { razon: RAZON, desde }), null);
    assert.equal(hoy().familiaridad.salida, salida);
  }

  // A quien la firma después no se le ofrece el año de Julián como suyo.
  assert.equal(hoy().equipo.confirmado.desde, 2018);
  rotar(cwd);
  const { equipo, familiaridad: suya } = hoy();
  assert.deepEqual([equipo.cambio, equipo.confirmado.desde, suya.desde], [true, null, 2026]);
  // En su inspección, lo de Julián no pasa por de Rosa; y él no la inspecciona.
  const { objetividad, puntos } = inspeccion(cwd, '--inspector=Julián Ortega', '--inspector-id=p1');
  assert.match(puntos.planeacion.dato, /^Consta que Julián Ortega confirmó .+ Después cambió/);
  assert.deepEqual(objetividad.por_que, ['estuvo en su equipo']);
  // Rotó el mismo día que se le puso, pero ya había decidido en ella: no la revisa, aunque Rosa confirme lo suyo.
  assert.equal(await decidir(ROSA, 'equipo', { razon: RAZON }), null);
  assert.deepEqual(hoy().excluye.antes, { p1: 2026 });
});

test('anotar para cuándo se promete el informe no deshace lo que ya se confirmó del equipo; cambiarlo, sí, y se pregunta antes de fechar', async () => {
  const { cwd, decidir, hoy } = auditoria();
  const falta = () => /Julián Ortega confirme(, otra vez,)?/.exec(preguntaAlFechar(cwd))?.[0];
  assert.equal(falta(), 'Julián Ortega confirme');
  assert.equal(await decidir(JULIAN, 'equipo', { razon: RAZON }), null);
  const prometer = (fecha: string) =>
    conElCaso(
      cwd,
      `from expediente import fechas\nfechas.anotar(caso.trabajo, "2026", "informe", "${fecha}", "Ana", caso.hoy)`,
    );
  for (const [fecha, vigente, dice] of [
    ['2027-04-15', true, undefined],
    ['2027-04-30', false, 'Julián Ortega confirme, otra vez,'],
  ] as const) {
    assert.equal(prometer(fecha), '');
    assert.deepEqual([hoy().equipo.vigente, falta()], [vigente, dice], fecha);
  }
});

test('quien la aceptó como socio que firma ya no la revisa, aunque rote ese mismo día', async () => {
  const { cwd, hoy } = auditoria();
  const guion = 'from firma.auditable.decidir import lo_que_vio; print(lo_que_vio(None))';
  const vio = python(['-c', guion], { cwd }).salida.trim();
  const args = ['decidir', '--salida=sustantivo', `--razon=${RAZON}`, `--vio=${vio}`];
  assert.equal((await nube.decidir(cwd, JULIAN, 'auditable.py', args)).falla, null);
  rotar(cwd);
  assert.deepEqual(hoy().excluye.antes, { p1: 2026 });
});

test('en una compu sin despacho, que nadie la decida no detiene la fecha ni lo dice', () => {
  const { calendario, dejar, leer } = auditoria();
  const { ejercicios, ...alta } = leer('alta');
  const { socio_firma: _, ...suyo } = ejercicios[2026];
  dejar('alta', { ...alta, ejercicios: { 2026: suyo } });
  const { calidad, antes_de_firmar: antes } = calendario();
  assert.deepEqual([calidad.propuesta.lleva, calidad.impide], [true, null]);
  assert.match(antes.mas.join(), /decida si lleva revisión de calidad/);
});

test('lo que se aprobó en otra de sus compus cuenta: quien lo aprobó no la revisa, y ya toca la junta de las pruebas', () => {
  const { cwd } = auditoriaPorFirmar([{ ...BANCOS, estado: 'pendiente' }]);
  const alla = { rubro: '500', nombre: 'Bancos', estado: 'revisado', aprobo: 'Rosa Peña' };
  const guion = `
import json, sys
from datetime import date
from pathlib import Path
from equipo.entre_compus import papeles
papeles.las_demas = lambda trabajo, ejercicio: [{"papeles": [json.loads(sys.argv[1])]}]
from firma.calidad import juntas, quienes
from firma.caso import Caso
caso = Caso(Path("."), "2026", date.today())
print(json.dumps([quienes.excluye(caso)["equipo"], juntas.ver(caso, {}, False)["juntas"][1]["toca"]]))`;
  const { salida } = python(['-c', guion, JSON.stringify(alla)], { cwd });
  assert.deepEqual(JSON.parse(salida.trim().split('\n').at(-1)!), [
    ['Julián Ortega', 'Rosa Peña'],
    true,
  ]);
});

test('quien puso la primera de dos firmas es del equipo, aunque después lo haya aprobado el socio', () => {
  const { cwd, dejar } = auditoriaPorFirmar();
  const version = { rubro: '500', corrida: '20270210-1' };
  const aprobacion = { quien: 'Julián Ortega', fecha: '2027-02-10T18:00:00.000Z' };
  const papel = { ...version, nombre: 'Bancos', estado: 'revisado', aprobacion };
  dejar('avance', { version: 1, ejercicios: { 2026: { rubros: [], papeles: [papel] } } });
  dejar('independencia_anual', { anio: '2027', personas: [{ id: 'p1', nombre: 'Julián Ortega' }] });
  const primera = { quien: 'Rosa Peña', fecha: '2027-02-09T18:00:00.000Z' };
  const guion = `
import json, sys
from datetime import date
from pathlib import Path
from expediente import sellos
from firma.calidad import quienes
from firma.caso import Caso
version, *firmas = json.loads(sys.argv[1])
for una in firmas:
    que = {"ejercicio": "2026", "aprobacion": {**version, "papel": "Bancos", **una}, "nota": "", "entregado": {}}
    sellos.de_otra_compu(Path("."), "aprobar", una["quien"], {**que, **({"primera": True} if una is firmas[0] else {})})
caso = Caso(Path("."), "2026", date(2027, 2, 20))
print(json.dumps([quienes.excluye(caso)["equipo"], [una["nombre"] for una in caso.equipo["personas"]]]))`;
  const { salida } = python(['-c', guion, JSON.stringify([version, primera, aprobacion])], { cwd });
  const equipo = ['Julián Ortega', 'Rosa Peña'];
  assert.deepEqual(JSON.parse(salida.trim().split('\n').at(-1)!), [equipo, equipo]);
});

test('sigue siendo del equipo quien aprobó una versión de antes, aquí o en otra compu, y quien cambió de nombre', async () => {
  const alla = auditoriaPorFirmar([BANCOS]);
  alla.aprobado({ ...BANCOS, corrida: 'c1' }, 'Luis Mora');
  alla.aprobado({ ...BANCOS, corrida: 'c2' }, 'Julián Ortega');
  const { aprobado, cwd, decidir, dejar, hoy } = auditoria();
  const equipo = 'dichos["calidad"].datos["equipo"]["gente"]';
  assert.deepEqual(conLoDeOtra(cwd, alla.cwd, equipo), ['Julián Ortega', 'Luis Mora']);

  assert.equal(await decidir(JULIAN, 'decidir', LLEVA), null);
  assert.equal(await decidir(JULIAN, 'equipo', { razon: RAZON, desde: '2026' }), null);
  const antes = { id: 'p1', nombre: 'Julián Ortega' };
  dejar('independencia_anual', { anio: '2027', personas: [antes] });
  const independencia = () =>
    hoy().puntos.find((uno: Dicho) => uno.clave === 'independencia') as Dicho;
  const visto = { punto: 'independencia', nota: '', vio: independencia().huella };
  assert.equal(await decidir(ROSA, 'revisar', visto), null);

  const personas = [
    { id: 'p1', nombre: 'Julián Ortega Paz' },
    { id: 'titular', nombre: 'Rosa Peña Gil' },
  ];
  const seLlamaban = { 'Julián Ortega': 'p1', 'Rosa Peña': 'titular' };
  dejar('independencia_anual', { anio: '2027', personas, se_llamaban: seLlamaban });
  // A quien la revisa también se le nombra como hoy se llama.
  assert.match(hoy().texto, /^La revisa Rosa Peña Gil,/);
  assert.equal(hoy().situacion, 'en_revision');
  assert.deepEqual([hoy().equipo.vigente, independencia().estado], [true, 'revisado']);
  aprobado({ ...BANCOS, corrida: 'c1' }, 'Rosa Peña Gil');
  aprobado({ ...BANCOS, corrida: 'c2' }, 'Julián Ortega');
  const { propuesta, puntos } = hoy();
  assert.match(propuesta.texto, /ya no puede revisarla: está en el equipo/);
  assert.match(puntos.at(-2).texto, /^Julián Ortega Paz la firma, y ha aprobado 1 de/);
  // Lo que concluye quien la firma lo nombra igual.
  const guion = `
from firma.caso import Caso
print(Caso(Path("."), "2026", date(2027, 2, 20)).la_firma["nombre"])`;
  const { salida } = python(['-c', `from pathlib import Path; from datetime import date${guion}`], {
    cwd,
  });
  assert.equal(salida, 'Julián Ortega Paz\n');
});

test('quien insistió en una corrección y después la retiró puede revisar la auditoría', () => {
  const { cwd, dejar } = auditoriaPorFirmar([{ ...BANCOS, estado: 'listo' }]);
  dejar('pendientes', { version: 1, pendientes: [], materialidades: {} });
  const cuenta = { id: 'titular', nombre: 'Rosa Peña', rol: 'socio', titular: true };
  const correr = (accion: string, ...args: string[]) => {
    const dicha = { origen: 'papel', que: 'Quitarlo', quien: 'Rosa', tipo: 'norma' };
    const entrada = { ...dicha, por_que: 'La norma pide otra cosa.', fuente: 'NIF C-3' };
    const { dicho, falla } = programa('correcciones.py', [accion, ...args], {
      cwd,
      cuenta,
      entrada,
    });
    assert.equal(falla, null);
    return dicho;
  };
  const calidad = () =>
    programa('calendario.py', ['visor', '--hoy=2027-02-20'], { cwd }).dicho.calidad;
  const equipo = () => calidad().excluye.equipo;
  /** Sin nada discutido, su sección no sale en el panel: a quien revisa no se le manda ahí. */
  const dondeVerlo = () =>
    calidad().puntos.find((uno: Dicho) => uno.clave === 'discutido').donde as string;
  assert.equal(dondeVerlo(), '');
  const { id } = correr('avisar', '--desde=-');
  correr('insistir', `--id=${id}`, '--quien=Rosa', '--razon=Lo vi con el contador');
  assert.deepEqual(equipo(), ['Julián Ortega', 'Rosa Peña']);
  assert.equal(dondeVerlo(), '“Lo que chocó con un aviso”');
  correr('retirar', `--id=${id}`, '--quien=Rosa');
  assert.deepEqual(equipo(), ['Julián Ortega']);
});

test('lo que se concluyó de un riesgo con otra versión de su papel ya no cuenta para quien revisa', async () => {
  const { aprobado, calendario, correr, cwd, decidir, hoy } = auditoria();
  aprobado({ ...BANCOS, corrida: 'c1' });
  const cubre = `
from pathlib import Path
from expediente import riesgos
riesgos.anotar(Path("."), "2026", {"id": "RN1", "papeles": [{"rubro": "500", "papel": "Bancos"}]})`;
  assert.equal(python(['-c', cubre], { cwd }).salida, '');
  const concluye = ['concluir', '--id=RN1', `--conclusion=${CONCLUSION}`, '--quien=Ana'];
  assert.equal(correr('riesgos.py', concluye).falla, null);
  assert.match(hoy().puntos[2].texto, /Ya se concluyó uno de 2/);
  assert.equal(await decidir(JULIAN, 'decidir', LLEVA), null);
  assert.equal(await decidir(ROSA, 'terminar', { conclusion: CONCLUSION }), null);
  assert.equal(await decidir(JULIAN, 'equipo', { razon: RAZON }), null);
  const alFechar = () => preguntaAlFechar(cwd);
  assert.match(
    alFechar(),
    /^Un riesgo significativo no tiene un papel que lo pruebe: “Elusión [^”]+” \(.+\)\.$/,
  );
  // La que se marcó y se terminó con una versión de antes sigue igual, y no le falta el punto que entonces no había.
  const deAntes = `
from expediente import calidad
from expediente.leido import huella
from firma.visor import lo_que_dice
suyo, vio = calidad.del_ano(caso.trabajo, "2026"), huella({"RN1": "${CONCLUSION}"})
suyo["terminada"] = {campo: dicho for campo, dicho in suyo["terminada"].items() if campo not in ("puntos", "papeles")}
suyo["vistos"]["puntos"]["conclusiones"] = vio
suyo["punto/conclusiones/1"] = {**suyo["terminada"], "vio": vio}
calidad.del_ano = lambda *_: suyo
dice = lo_que_dice(caso.trabajo, "2026", caso.hoy, "calidad").datos
print(dice["cambio_despues"], dice["puntos"][2]["estado"], len(dice["puntos"]))`;
  assert.equal(conElCaso(cwd, deAntes), 'None revisado 9');
  aprobado({ ...BANCOS, corrida: 'c2' });
  assert.match(hoy().puntos[2].texto, /Todavía no se concluye ninguno/);
  // Ni un ajuste nuevo: se dice antes de firmar, se pregunta al fechar y lo lee quien la inspecciona.
  conAjustes(cwd, 'Bancos (500)', 'c2', [['Merma', '5101', '1201', 5e6, -5e6, 'No lo aceptó']]);
  const cambio =
    /cambios en lo que se concluyó de esos riesgos, las incorrecciones sin corregir y el papel “Bancos”/;
  assert.match(calendario().antes_de_firmar.mas.join(), cambio);
  assert.match(alFechar(), cambio);
  const { dato, sugerencia } = inspeccion(cwd).puntos.revision_calidad;
  assert.match(dato, cambio);
  assert.equal(sugerencia, undefined);
});

test('la revisión que se terminó a distancia, aplicada otra vez porque algo cortó la vuelta, recuerda lo que vio', async () => {
  const { cwd, decidir, hoy, materialidad } = auditoria();
  assert.equal(await decidir(JULIAN, 'decidir', LLEVA), null);
  const dosVeces = `
from expediente.persona import en_nombre_de
from firma.calidad.decidir import terminar
rosa = {"id": "titular", "nombre": "Rosa Peña", "rol": "socio"}
for _ in range(2):
    with en_nombre_de(rosa, "D1", "2027-02-20T18:00:00.000Z"):
        terminar(caso.trabajo, "2026", "${CONCLUSION}", "${hoy().huella}")`;
  assert.equal(conElCaso(cwd, dosVeces), '');
  assert.equal(hoy().cambio_despues, null);
  materialidad(2_500_000);
  assert.match(hoy().cambio_despues, /hay cambios en la materialidad/);
});

test('en el legajo se dice lo que cambió después de aprobarse, confirmarse o revisarse', async () => {
  const { aprobado, cwd, decidir, materialidad } = auditoria();
  const constancia = () =>
    python(
      [
        '-c',
        `
from datetime import date
from pathlib import Path
from firma.caso import Caso
from firma.cierre.escritos import para_el_legajo
print(para_el_legajo(Caso(Path("."), "2026", date(2027, 2, 20))))`,
      ],
      { cwd },
    ).salida;
  for (const cual of ['planeacion', 'equipo'])
    assert.equal(await decidir(JULIAN, cual, { razon: RAZON }), null);
  assert.equal(await decidir(JULIAN, 'decidir', LLEVA), null);
  assert.equal(await decidir(ROSA, 'terminar', { conclusion: CONCLUSION }), null);
  assert.doesNotMatch(constancia(), /Después cambió/);
  materialidad(3_000_000);
  aprobado({ ...BANCOS, corrida: 'c1' }, 'Luis Vega');
  const dice = constancia();
  assert.match(dice, /La aprobó Julián Ortega el [^.“]+: “[^”]+” Después cambió/);
  assert.match(dice, /Confirmó su competencia .{0,120}\): “[^”]+” Después cambió/);
  assert.match(
    dice,
    /nada me preocupa\.”(?:\\n)+Después de la revisión de calidad hay cambios en la mat/,
  );

  // Julián se va con el informe ya fechado: Rosa decide lo que falte, pero no lo firmó.
  const seVa = `
from expediente import avance, firma, legajo, sellos
fechado = {"fecha": "2027-03-28", "quien": "Ana", "anotado": sellos.momento(caso.trabajo)["fecha"]}
with avance.cambiar(caso.trabajo, "2026") as del_ano:
    legajo.anotar(caso.trabajo, "2026", del_ano, "fechar", "Ana", {"fechado": fechado})
firma.poner(caso.trabajo, "2026", {"id": "titular", "nombre": "Rosa Peña"}, "Ana Solís", None)`;
  assert.equal(conElCaso(cwd, seVa), '');
  const despues = constancia();
  assert.match(despues, /<br>Julián Ortega<br>Fecha.+Julián Ortega la firma/s);
  assert.doesNotMatch(despues, /<br>Rosa Peña|atención de Rosa|cambios en.{0,60}del socio/);
});
