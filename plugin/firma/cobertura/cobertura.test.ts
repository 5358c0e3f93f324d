import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { programa, python } from '../../de-prueba.ts';
import { CONFIRMADA, listaParaFechar } from '../de-prueba.ts';

const PRELIMINAR = { desde: '2026-01', hasta: '2026-09', corte: '2026-09-30' };
const FINAL = { desde: '2026-10', hasta: '2026-12', cierre: '2026-12-31' };
const EN_LA_PRELIMINAR = '20261010-170000';
const EN_LA_FINAL = '20270125-170000';
const ABRIO_LA_FINAL = '2027-01-20T18:00:00.000Z';

const VISITAS = {
  decidida: {
    preliminar: PRELIMINAR,
    final: FINAL,
    quien: 'Ana',
    papeles: [{ rubro: '500', papel: 'Toma física', visita: 'final' }],
  },
  abierta: 'preliminar',
};
const YA_LA_FINAL = {
  ...VISITAS,
  abierta: 'final',
  abierta_desde: ABRIO_LA_FINAL,
  abrio: 'Ana',
};
const UNA_SOLA = { decidida: { final: { ...FINAL, desde: '2026-01' } }, abierta: 'final' };

type Papel = readonly [nombre: string, estado: string, corrida?: string, mas?: object];

function auditoria(visitas: object, papeles: readonly Papel[], cuentas: object[], mas = {}) {
  const cwd = carpetaPasajera();
  const dejar = (lugar: string, dicho: unknown) => {
    const ruta = join(cwd, lugar);
    mkdirSync(dirname(ruta), { recursive: true });
    writeFileSync(ruta, JSON.stringify(dicho));
  };
  dejar('_control/alta.json', { empresa: 'Añil', ejercicios: { 2026: {} } });
  dejar('_control/pendientes.json', {
    version: 1,
    pendientes: [],
    materialidades: { 2026: { global: 1000, ejecucion: 700, trivial: 50 } },
  });
  const suyos = papeles.map(([nombre, estado, corrida = EN_LA_PRELIMINAR, mas], i) => {
    const id = `${corrida}-${i}`;
    dejar(`entregas/${nombre}.json`, nombre);
    dejar(`_control/corridas/${id}/estado.json`, { id, entrega: [`entregas/${nombre}.json`] });
    const aprobacion = { quien: 'Ana', fecha: '2027-02-01T18:00:00.000Z' };
    return {
      rubro: '500',
      nombre,
      estado,
      corrida: id,
      ...(estado === 'revisado' && { aprobacion }),
      ...mas,
    };
  });
  dejar('_control/avance.json', {
    version: 1,
    ejercicios: {
      2026: {
        visitas,
        papeles: suyos,
        rubros: [{ clave: '500', nombre: 'Bancos', cuentas }],
        ...mas,
      },
    },
  });
  assert.equal(programa('sellos.py', ['recibir'], { cwd }).falla, null);
  return cwd;
}

const cobertura = (cwd: string, hoy: string, entorno = {}) =>
  programa('calendario.py', ['visor', '--hoy', hoy], { cwd, entorno }).dicho.cobertura;

const BANCOS = { cuenta: '1102 Bancos', saldo: -900 };

test('una cuenta está cubierta si una persona aprobó lo que revisa cada parte del año', () => {
  const casos: [que: string, visitas: object, papeles: Papel[], texto: RegExp][] = [
    [
      'sólo la preliminar',
      VISITAS,
      [
        ['Conciliación', 'revisado'],
        ['Toma física', 'pendiente'],
      ],
      /^Hueco: del corte al cierre \(de octubre a diciembre de 2026\) y la final \(los saldos al 31/,
    ],
    [
      'terminado sin aprobar',
      VISITAS,
      [
        ['Conciliación', 'revisado'],
        ['Arqueo', 'listo'],
      ],
      /^Hueco: la preliminar .* Falta que lo apruebe una persona: Arqueo\.$/,
    ],
    [
      'ya en la final, lo de la preliminar no llega al cierre',
      YA_LA_FINAL,
      [['Conciliación', 'revisado']],
      /^Hueco: del corte al cierre/,
    ],
    ['todo el año', YA_LA_FINAL, [['Conciliación', 'revisado', EN_LA_FINAL]], /^Revisada todo/],
    [
      'falta uno',
      YA_LA_FINAL,
      [
        ['Conciliación', 'revisado', EN_LA_FINAL],
        ['Toma física', 'elaborando', EN_LA_FINAL],
      ],
      /^Hueco: del corte al cierre/,
    ],
    ['ninguno', VISITAS, [], /Ningún papel del alcance la revisa\.$/],
    ['una sola visita', UNA_SOLA, [['Conciliación', 'revisado', EN_LA_FINAL]], /^Revisada todo/],
    [
      'una sola visita, y se hizo antes del cierre',
      UNA_SOLA,
      [['Conciliación', 'revisado']],
      /^Hueco: de enero a diciembre de 2026 y los saldos/,
    ],
    [
      'la final se abrió antes del cierre: el conteo de esos días vale, y lo demás no llega',
      { ...YA_LA_FINAL, abierta_desde: '2026-12-10T18:00:00.000Z' },
      [
        ['Conciliación', 'revisado', '20261215-170000'],
        ['Toma física', 'revisado', '20261229-170000'],
      ],
      /^Hueco: del corte al cierre/,
    ],
  ];
  for (const [que, visitas, papeles, texto] of casos) {
    const [una] = cobertura(auditoria(visitas, papeles, [BANCOS]), '2026-12-20').cuentas;
    assert.match(una.texto, texto, que);
    assert.equal(una.cubierta, una.texto.startsWith('Revisada'), que);
  }
  // A las 7 de la noche del 30 de diciembre todavía no hay saldos al cierre.
  const deNoche = auditoria(UNA_SOLA, [['Conciliación', 'revisado', '20261231-010000']], [BANCOS]);
  assert.equal(cobertura(deNoche, '2027-02-01', { TZ: 'CST6' }).con_hueco, 1);
});

test('es importante la que pasa la materialidad o tiene un riesgo, y lo que no se sabe se dice', () => {
  const cuentas = [
    BANCOS,
    { cuenta: '1101 Caja', saldo: 699 },
    { cuenta: '1103 Dólares', saldo: 700, papeles: ['Arqueo'] },
    { cuenta: '1104 Fondo', saldo: 20, papeles: ['Vales'] },
    { cuenta: '1109 Centavos', saldo: 20 },
    { cuenta: 'Sin saldo' },
  ];
  const vales: Papel = ['Vales', 'listo', EN_LA_PRELIMINAR, { riesgo: 'Que falte dinero' }];
  const cwd = auditoria(VISITAS, [['Arqueo', 'revisado'], vales], cuentas);
  const dicha = cobertura(cwd, '2026-12-20');
  assert.deepEqual(
    dicha.cuentas.map((una: Record<string, string>) => `${una.cuenta}: ${una.razon}`),
    [
      '1102 Bancos: Pasa la materialidad de ejecución y tiene un riesgo significativo: que falte dinero.',
      '1101 Caja: Tiene un riesgo significativo: que falte dinero.',
      '1103 Dólares: Pasa la materialidad de ejecución.',
      '1104 Fondo: Tiene un riesgo significativo: que falte dinero.',
    ],
  );
  assert.deepEqual(dicha.cuentas[2].papeles, [
    { papel: 'Arqueo', texto: 'de enero a septiembre de 2026' },
  ]);
  // Pasado el cierre ya no lo espera nadie.
  assert.doesNotMatch(cobertura(cwd, '2027-01-02').cuentas[0].texto, /cierre|final/);
  const escrita = programa('cobertura.py', ['revisar', '--docx', join(cwd, 'a.docx')], { cwd });
  assert.match(escrita.dicho.markdown, /^# El año cubierto, ejercicio 2026\n\nNinguna de las 4/);

  const sinCuentas = auditoria(VISITAS, [['Arqueo', 'revisado']], []);
  assert.match(
    cobertura(sinCuentas, '2026-12-20').texto,
    /^Hoy no se puede fechar .+\. Falta anotar las cuentas/,
  );
  assert.match(programa('cobertura.py', ['revisar'], { cwd: sinCuentas }).falla!, /^Falta anotar/);
  assert.equal(cobertura(auditoria({}, [], []), '2026-12-20').estado, 'sin_visitas');
  // Con el informe fechado ya no se le pide a nadie que las anote, ni que decida las visitas.
  const legajo = { fechado: { fecha: '2027-02-01', quien: 'Ana' } };
  const fechada = (visitas: object) =>
    cobertura(auditoria(visitas, [['Arqueo', 'revisado']], [], { legajo }), '2027-03-02').texto;
  assert.match(fechada(VISITAS), /^No se anotaron las cuentas/);
  assert.match(fechada({}), /^No se decidieron las visitas/);
  // Ni, ya cerrado el legajo, que haga o apruebe lo que se quedó así.
  const cerrado = { legajo: { ...legajo, cerrado: '2027-03-01T18:00:00.000Z', cerro: 'Ana' } };
  const aMedias: Papel[] = [
    ['Arqueo', 'listo'],
    ['Conciliación', 'elaborando'],
  ];
  const [una] = cobertura(auditoria(VISITAS, aMedias, [BANCOS], cerrado), '2027-03-02').cuentas;
  assert.match(una.texto, /Sin aprobar: Arqueo\.$/);
  assert.deepEqual(
    una.papeles.map(({ texto }: { texto: string }) => texto),
    ['de enero a septiembre de 2026 (sin aprobar)', 'no se terminó'],
  );
});

test('un papel llega hasta el corte que había cuando se hizo, aunque después se mueva', () => {
  const papeles: Papel[] = [
    ['Conciliación', 'revisado', '20260115-170000'],
    ['Arqueo', 'revisado', '20990115-170000'],
  ];
  const cuentas = papeles.map(([nombre]) => ({ ...BANCOS, papeles: [nombre] }));
  const cwd = auditoria(VISITAS, papeles, cuentas);
  const entrada = {
    preliminar: { ...PRELIMINAR, hasta: '2026-10', corte: '2026-10-31' },
    final: { ...FINAL, desde: '2026-11' },
  };
  const decidir = ['decidir', '--quien=Ana', '--desde=-'];
  assert.equal(programa('visitas.py', decidir, { cwd, entrada }).falla, null);
  const [antes, despues] = cobertura(cwd, '2026-12-20').cuentas;
  assert.match(antes.texto, /^Hueco: la preliminar \(de enero a octubre de 2026\)/);
  assert.equal(antes.papeles[0].texto, 'de enero a septiembre de 2026');
  assert.match(despues.texto, /^Hueco: del corte al cierre/);
  assert.equal(despues.papeles[0].texto, 'de enero a octubre de 2026');
});

test('lo aprobado en la preliminar sigue visto mientras el papel se completa con lo de la final', () => {
  // También el que se hizo sin saber que otra compu ya la había abierto.
  for (const corrida of [EN_LA_PRELIMINAR, EN_LA_FINAL]) {
    const cwd = auditoria(YA_LA_FINAL, [['Conciliación', 'revisado', corrida]], [BANCOS]);
    const suya = join(cwd, `_control/corridas/${corrida}-0/estado.json`);
    writeFileSync(suya, JSON.stringify({ en_visita: 'preliminar' }));
    const otra = ['--estado', 'en_fila', '--corrida', '20270201-170000'];
    const papel = ['papel', '--rubro', '500', '--nombre', 'Conciliación', ...otra];
    assert.equal(programa('avance.py', papel, { cwd }).falla, null);
    const [una] = cobertura(cwd, '2027-02-01').cuentas;
    assert.match(una.texto, /^Hueco: de octubre a diciembre de 2026 y los saldos/);
    assert.equal(una.papeles[0].texto, 'sin terminar, está en la fila');
  }
});

test('lo que un papel no vio no queda revisado: ni por corregirlo en la final, ni la cuenta que entra después', () => {
  const cwd = auditoria(YA_LA_FINAL, [['Conciliación', 'revisado', EN_LA_FINAL]], [BANCOS]);
  const textos = () =>
    cobertura(cwd, '2027-02-01').cuentas.map((una: { texto: string }) => una.texto);
  const porCompletar = () => programa('visitas.py', ['ver'], { cwd }).dicho.por_completar;
  const corrige = (de: string, donde = cwd) => {
    const guion = `from papeles.hechura import corridas\ncorridas.anotar(".", "${EN_LA_FINAL}-0", corrige={"de": "${de}"})`;
    assert.equal(python(['-c', guion], { cwd: donde }).salida, '');
  };
  corrige(EN_LA_PRELIMINAR);
  assert.match(textos()[0], /^Hueco: de octubre a diciembre de 2026 y los saldos/);
  assert.deepEqual(porCompletar(), [{ rubro: '500', papel: 'Conciliación' }]);
  // Con el informe fechado, la rutina ya no rehace por su cuenta un papel aprobado.
  const fechado = `
from expediente import avance, visitas
from pathlib import Path
suyo = avance.leer(Path("."), "2026")
suyo["papeles"][0]["hecho_en"] = "${EN_LA_PRELIMINAR}"
print(len(visitas.por_completar(suyo)), len(visitas.por_completar({**suyo, "legajo": {"fechado": {"fecha": "2027-02-01"}}})))`;
  assert.equal(python(['-c', fechado], { cwd }).salida.trim(), '1 0');
  // El que esperaba en la fila al abrirse la final se hizo hasta el cierre, aunque después se corrija.
  const yaAbierta = `from papeles.hechura import corridas\ncorridas.anotar(".", "${EN_LA_PRELIMINAR}", inicio="2027-01-21T17:00:00.000Z")`;
  assert.equal(python(['-c', yaAbierta], { cwd }).salida, '');
  assert.match(textos()[0], /^Revisada todo/);
  assert.equal(porCompletar(), undefined);
  corrige('20270121-170000');
  assert.match(textos()[0], /^Revisada todo/);

  const hecho = auditoria(UNA_SOLA, [['Conciliación', 'revisado', '20260115-170000']], [BANCOS], {
    visitas: { ...UNA_SOLA, decidida: { final: { desde: '2025-01', hasta: '2025-12' } } },
  });
  const cuentas = [
    { ...BANCOS, saldo: 950 },
    { cuenta: '1103 Inversiones', saldo: 5000 },
  ];
  const entrada = { rubros: [{ clave: '500', cuentas }] };
  assert.equal(
    programa('avance.py', ['alcance', '--desde=-'], { cwd: hecho, entrada }).falla,
    null,
  );
  const [deAntes, nueva] = cobertura(hecho, '2027-02-01').cuentas;
  assert.deepEqual([deAntes.cubierta, nueva.cubierta], [true, false]);
  assert.match(nueva.papeles[0].texto, /antes de que esta cuenta entrara a su área/);
  // Si entonces esperaba en la fila, al arrancar ya se le pidió.
  const arranco = `
from expediente.tiempos import ahora
from papeles.hechura import corridas
corridas.anotar(".", "20260115-170000-0", inicio=ahora())`;
  assert.equal(python(['-c', arranco], { cwd: hecho }).salida, '');
  assert.equal(cobertura(hecho, '2027-02-01').con_hueco, 0);
  // Y si era de antes del cierre, ya trae sus saldos.
  const esperaba = auditoria(UNA_SOLA, [['Arqueo', 'revisado', '20261230-170000']], [BANCOS]);
  assert.equal(cobertura(esperaba, '2027-02-01').con_hueco, 1);
  const alArrancar = arranco.replace('20260115', '20261230').replace('ahora()', '"2027-01-05T"');
  assert.equal(python(['-c', alArrancar], { cwd: esperaba }).salida, '');
  assert.equal(cobertura(esperaba, '2027-02-01').con_hueco, 0);
  // Corregirle algo en enero no se los pone, ni lo que entró después a su área.
  const conOtra = [BANCOS, { cuenta: '1103 Inversiones', saldo: 5000, desde: '2027-01-02' }];
  const corregido = auditoria(UNA_SOLA, [['Arqueo', 'revisado', EN_LA_FINAL]], conOtra);
  corrige('20261230-170000', corregido);
  const { con_hueco, cuentas: suyas } = cobertura(corregido, '2027-02-01');
  assert.equal(con_hueco, 2);
  assert.match(suyas[1].papeles[0].texto, /antes de que esta cuenta entrara a su área/);

  const entran = `
from expediente.cuentas import con_lo_nuevo
habia, *dichas = ({"cuenta": una, "saldo": 1} for una in ("1102-000-000 Bancos", "1102-001-000 BBVA", "1103-000-000 Inversiones"))
print([una["cuenta"] for una in con_lo_nuevo([habia], dichas, "hoy") if "desde" in una])`;
  assert.equal(python(['-c', entran]).salida.trim(), "['1103-000-000 Inversiones']");
});

test('el informe no se fecha sin preguntar por lo que se hizo en la preliminar y nadie completó', () => {
  const papeles: Papel[] = [
    ['Conciliación', 'revisado'],
    ['Arqueo', 'revisado', EN_LA_FINAL],
  ];
  const cwd = auditoria(YA_LA_FINAL, papeles, [BANCOS], { fechas: CONFIRMADA });
  listaParaFechar(cwd);
  const correr = (...args: string[]) =>
    programa('calendario.py', args, { cwd, hora: '2027-03-29T18:00:00.000Z' }).dicho;
  const fechar = (...mas: string[]) =>
    correr('fechado', '--fecha=2027-03-28', '--quien=Ana', ...mas);
  const { pregunta, vio } = fechar();
  assert.match(
    pregunta,
    /^“Conciliación” se hizo en la visita preliminar, y falta revisar de octubre a diciembre de 2026 \(/,
  );
  assert.deepEqual(correr('visor').completar.papeles, [{ rubro: '500', papel: 'Conciliación' }]);
  assert.match(fechar(`--vio=${vio}`).mensaje, /^El informe se fechó/);
  assert.equal(correr('visor').completar, undefined);

  // Sin las cuentas de la balanza no se sabe a cuáles les falta, y tampoco se calla.
  const sinCuentas = auditoria(YA_LA_FINAL, papeles, [], { fechas: CONFIRMADA });
  listaParaFechar(sinCuentas);
  const args = ['fechado', '--fecha=2027-03-28', '--quien=Ana'];
  assert.match(
    programa('calendario.py', args, { cwd: sinCuentas, hora: '2027-03-29T18:00:00.000Z' }).dicho
      .pregunta,
    /^Falta anotar las cuentas .+ si a “Conciliación”, de la visita preliminar, le falta revisar de octubre/,
  );
});

const DE_OTRA = `
import json, sys
from pathlib import Path
from cimientos.nube import acceso
from equipo.entre_compus.firmado import escribir
from equipo.entre_compus.lugar import huella_de
suyo = acceso.leer()
dicho = {"auditoria": huella_de(Path("."), suyo), "ejercicio": "2026", "compu": "bbb", "papeles": json.loads(sys.argv[1])}
escribir(Path("_control/de_otras/2026-bbb.json"), suyo.llave, dicho)`;

test('el papel que lleva otra compu del equipo cuenta como va allá', () => {
  const cwd = auditoria(YA_LA_FINAL, [['Conciliación', 'pendiente']], [BANCOS]);
  const nube = join(cwd, 'nube.json');
  const acceso = { url: 'https://nube.ejemplo', licencia: 'varemo_a.llave', compu: 'aaa' };
  writeFileSync(nube, JSON.stringify(acceso));
  const entorno = { VAREMO_NUBE: nube };
  const alla = { rubro: '500', nombre: 'Conciliación', estado: 'revisado', corrida: EN_LA_FINAL };
  const como = (uno: object) => {
    assert.equal(python(['-c', DE_OTRA, JSON.stringify([uno])], { cwd, entorno }).codigo, 0);
    return cobertura(cwd, '2027-02-01', entorno);
  };
  const conHueco = [alla, { ...alla, hecho_en: EN_LA_PRELIMINAR }].map(uno => como(uno).con_hueco);
  assert.deepEqual(conHueco, [0, 1]);
  // Mientras allá lo completan, lo que se aprobó en la preliminar sigue en el legajo.
  // Lo que le falta se completa allá.
  const visor = programa('calendario.py', ['visor', '--hoy', '2027-02-01'], { cwd, entorno });
  const { texto, papeles } = visor.dicho.completar;
  assert.match(texto, /^“Conciliación” se hizo en .*; se completa en la compu que lo lleva$/);
  assert.deepEqual(papeles, []);
  const seCompleta = ['500 EFECTIVO', 'Por aprobar/500 EFECTIVO'].map(en => {
    const otraVez = { ...alla, estado: 'elaborando', legajo: [`${en}/Conciliación.xlsx`] };
    return como(otraVez).cuentas[0].texto;
  });
  assert.match(seCompleta[0]!, /^Hueco: de octubre a diciembre de 2026 y los saldos/);
  assert.match(seCompleta[1]!, /^Hueco: de enero a septiembre/);
});
