import assert from 'node:assert/strict';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { python } from '../de-prueba.ts';
import {
  auditoriaPorFirmar,
  conAjustes,
  conLoDeOtra,
  conMaterialidad,
  listaParaFechar,
} from './de-prueba.ts';

const dos = () => {
  const papeles = [{ nombre: 'Bancos', estado: 'pendiente' }];
  return [auditoriaPorFirmar(papeles), auditoriaPorFirmar(papeles)] as const;
};
const pendiente = (suyo: object) => ({
  version: 1,
  materialidades: {},
  pendientes: [{ id: 'P1', ejercicio: '2026', estado: 'abierta', titulo: 'Duda', ...suyo }],
});

test('quien firma sabe lo que se halló en otra compu de los litigios, las confirmaciones y los documentos', () => {
  const [aqui, alla] = dos();
  const hallado = { 2026: { provisiones: [200_000], honorarios: 0, por_revelar: 0 } };
  alla.dejar('litigios', { version: 1, cartas: [], hallado });
  const llego = { id: 'K1', ejercicio: '2026', a_quien: 'Banco', estado: 'por_la_empresa' };
  alla.dejar('confirmaciones', { version: 1, confirmaciones: [llego] });
  alla.dejar('pendientes', pendiente({ orden_en_documento: { archivo: 'Auxiliar.xlsx' } }));
  const mas = conLoDeOtra(aqui.cwd, alla.cwd, 'antes["mas"]').join('\n');
  for (const dice of [
    /en la compu de Eva, en los litigios y reclamaciones, falta registrar \$200,000\.00/,
    /en la compu de Eva, 1 confirmación llegó por medio de la empresa/,
    /en la compu de Eva, un documento traía instrucciones .* no lo ha revisado \(P1\)/,
  ])
    assert.match(mas, dice);
});

test('lo que contestó un abogado por la empresa, o la provisión que falta, anotado en dos compus no cuenta dos veces', () => {
  const [aqui, alla] = dos();
  const hallado = { 2026: { provisiones: [200_000], honorarios: 0, por_revelar: 0 } };
  const llego = {
    ejercicio: '2026',
    estado: 'por_la_empresa',
    mandada: { fecha: '2026-01-20', medio: 'correo' },
  };
  for (const [una, abogado] of [
    [aqui, 'Bufete Norte'],
    [alla, 'Bufete Norte, S.C.'],
  ] as const) {
    const cartas = [{ id: 'L1', ejercicio: '2026', abogado }];
    una.dejar('litigios', { version: 1, cartas, hallado });
    const confirmaciones = [{ id: 'K1', carta: 'L1', ...llego }];
    if (una === alla) confirmaciones.push({ id: 'K2', carta: '', ...llego });
    una.dejar('confirmaciones', { version: 1, confirmaciones });
  }
  const mas: string[] = conLoDeOtra(aqui.cwd, alla.cwd, 'antes["mas"]');
  assert.deepEqual(
    mas.flatMap(una => /^.*(?:1 confirmación llegó|falta registrar)/.exec(una) ?? []),
    [
      'en los litigios y reclamaciones, falta registrar',
      '1 confirmación llegó',
      'en la compu de Eva, 1 confirmación llegó',
    ],
  );
  // Un asunto por revelar, que no trae su cifra, puede ser otro en cada una.
  const porRevelar = { 2026: { provisiones: [], honorarios: 0, por_revelar: 1 } };
  for (const una of [aqui, alla])
    una.dejar('litigios', { version: 1, cartas: [], hallado: porRevelar });
  const dichos: string[] = conLoDeOtra(aqui.cwd, alla.cwd, 'antes["mas"]');
  assert.equal(dichos.filter(una => /1 asunto falta de revelar/.test(una)).length, 2);
});

test('del papel que alguien ya aprobó desde otra compu no se dice que falta aprobarlo, sino que falta que le llegue a la que lo hizo', () => {
  const deRiesgo = { nombre: 'Ingresos', riesgo: 'Ventas que no existen' };
  const suyos = [deRiesgo, { nombre: 'Hechos posteriores' }];
  const con = (como: { estado: string; corrida?: string }) =>
    auditoriaPorFirmar(suyos.map(uno => ({ ...uno, ...como })));
  const aqui = con({ estado: 'pendiente' });
  const alla = con({ estado: 'listo', corrida: 'c1' });
  const dichos = (): string => conLoDeOtra(aqui.cwd, alla.cwd, 'antes["impide"]').join('\n');
  assert.match(dichos(), /falta aprobar “Ingresos”, que responde a un riesgo significativo/);
  assert.match(dichos(), /“Hechos posteriores” todavía no lo aprueba una persona/);
  const ids: string[] = conLoDeOtra(aqui.cwd, alla.cwd, '[uno["id"] for uno in suyo["papeles"]]');
  const aprobar = { clase: 'papel', eleccion: 'aprobar', ejercicio: '2026', para: 'a' };
  const mandadas = Object.fromEntries(ids.map(id => [id, { rid: id, id, ...aprobar }]));
  aqui.dejar('del_equipo', { version: 1, mandadas, aplicadas: {}, pasadas: {} });
  assert.doesNotMatch(dichos(), /falta aprobar|no lo aprueba|ningún papel/);
  for (const { nombre } of suyos)
    assert.match(dichos(), new RegExp(`la compu que hizo “${nombre}” todavía no recibe su`));
});

test('con algo que espera a quien firma en otra compu, ni el panel ni su resumen dicen que ya se puede fechar', () => {
  const [aqui, alla] = dos();
  listaParaFechar(aqui.cwd);
  const dicen = (): string[] =>
    conLoDeOtra(
      aqui.cwd,
      alla.cwd,
      '[visor.ver(caso.trabajo, "2026", caso.hoy)["cobertura"]["texto"], documento["socio"]]',
    );
  for (const dice of dicen()) assert.match(dice, /Hoy nada detiene/);
  alla.dejar('pendientes', pendiente({ titulo: '¿Es fraude?', resuelve: 'socio' }));
  for (const dice of dicen()) {
    assert.match(dice, /Antes de fechar el informe falta decidir algo de otra compu/);
    assert.doesNotMatch(dice, /Hoy nada detiene/);
  }
});

test('en el resumen para el socio, el pendiente de otra compu no lleva el título del de aquí con su mismo número', () => {
  const [aqui, alla] = dos();
  const avance = aqui.leer('avance');
  avance.ejercicios[2026].fechas.informe = { fecha: '2027-02-25' };
  aqui.dejar('avance', avance);
  aqui.dejar('pendientes', pendiente({ titulo: '¿De quién es?' }));
  const vence = { fecha: '2027-02-01' };
  alla.dejar('pendientes', pendiente({ titulo: 'Faltan dos camiones', vence }));
  assert.match(
    conLoDeOtra(aqui.cwd, alla.cwd, 'documento["socio"]'),
    /En la compu de Eva, 1 pendiente vencido .*\(“Faltan dos camiones”\)/,
  );
});

test('lo que se supo después de fechar el informe queda en el memorándum con lo que decidió quien firma, aunque ya se haya aplicado', () => {
  const [aqui, alla] = dos();
  const avance = aqui.leer('avance');
  avance.ejercicios[2026].fechas.informe = { fecha: '2027-02-25' };
  aqui.dejar('avance', avance);
  const despues = { tema: 'Después del informe', resuelve: 'socio' };
  aqui.dejar('pendientes', pendiente({ ...despues, observado: 'Se incendió la bodega.' }));
  const quebro = { ...despues, estado: 'resuelta', observado: 'Quebró su cliente.' };
  alla.dejar('pendientes', pendiente(quebro));
  const dicha = { id: 'P1', fecha: '2027-03-02T18:00:00.000Z', texto: 'Sale otro informe' };
  writeFileSync(
    join(alla.cwd, '_control', 'respuestas_pendientes.jsonl'),
    `${JSON.stringify({ ...dicha, quien: 'Julián' })}\n`,
  );
  const memorandum = conLoDeOtra(aqui.cwd, alla.cwd, 'documento["memorandum"]');
  assert.match(memorandum, /- Se incendió la bodega\. \*\*\[lo que decidió quien firma\]/);
  assert.match(
    memorandum,
    /- Quebró su cliente\. Julián decidió el 2 de marzo de 2027: “Sale otro/,
  );
});

test('el correo al cliente y el memorándum dicen lo mismo, los prepare la compu que los prepare', () => {
  const compus = dos();
  for (const [n, { dejar }] of compus.entries()) {
    const pide = { area: 'Contabilidad', pide: `El contrato ${n}` };
    dejar('pendientes', pendiente({ titulo: `Falta el ${n}`, para_el_cliente: pide }));
  }
  const [uno, otro] = compus;
  const que =
    '[visor.ver(caso.trabajo, "2026", caso.hoy)["correo"]["markdown"], documento["memorandum"]]';
  const dicho = conLoDeOtra(uno.cwd, otro.cwd, que);
  assert.match(dicho.join(), /contrato 0.*contrato 1.*Falta el 0.*Falta el 1/s);
  assert.deepEqual(conLoDeOtra(otro.cwd, uno.cwd, que), dicho);
});

test('el cuadre final y la balanza del cierre que se revisaron en otra compu ni se piden aquí ni faltan en lo que se sella', () => {
  const [aqui, alla] = dos();
  const avance = aqui.leer('avance');
  avance.ejercicios[2026].fechas.informe = { fecha: '2027-02-25' };
  aqui.dejar('avance', avance);
  const deSeptiembre = { al_cierre: false, actual: { nombre: 'Septiembre.xlsx' }, senales: [] };
  aqui.dejar('senales', { version: 1, ejercicios: { 2026: deSeptiembre } });
  alla.dejar('senales', { version: 1, ejercicios: { 2026: { senales: [] } } });
  const cuadrar = `
from pathlib import Path
from expediente import cuadre_final
partes = {"sumas": {"balance": True, "revisados": 4, "completas": True}, "papeles": {"revisados": 9, "a_mano": []}}
suyo = {"fecha": "2027-02-18T18:00:00.000Z", "unidad": None, "por": 1, "archivos": {}, "fuera": [], "sin_leer": []}
cuadre_final.guardar(Path("."), "2026", {**suyo, "partes": partes, "diferencias": []})`;
  assert.equal(python(['-c', cuadrar], { cwd: alla.cwd }).salida, '');
  const punto = 'next(p for p in dichos["calidad"].datos["puntos"] if p["clave"] == "estados")';
  const que = `[antes["mas"], documento["memorandum"], ${punto}]`;
  const [mas, memorandum, visto] = conLoDeOtra(aqui.cwd, alla.cwd, que);
  assert.doesNotMatch(mas.join(), /todavía no se cuadra|señales de sus cifras/);
  assert.match(memorandum, /Las cifras del cierre no dan señales/);
  for (const uno of [memorandum, visto.texto])
    assert.match(uno, /Cuadra lo que se revisó: el balance, 4 totales/);
  // Lo que el revisor de calidad vio allá no cambió.
  assert.equal(conLoDeOtra(alla.cwd, aqui.cwd, punto).huella, visto.huella);
});

test('quién la firmó los años de antes lo sabe también la compu que apenas se une', () => {
  const [aqui, alla] = dos();
  const { empresa, ejercicios } = alla.leer('alta');
  const firmada = (persona_id: string, nombre: string) => ({ socio_firma: { persona_id, nombre } });
  const deAntes = { 2023: firmada('p1', 'Julián Ortega'), 2024: firmada('p7', 'Marta Peña') };
  const sigue = { 2025: firmada('p1', 'Julián Ortega'), ...ejercicios };
  alla.dejar('alta', { empresa, ejercicios: { ...deAntes, ...sigue } });
  const que = '[suya["excluye"]["antes"], suya["familiaridad"]["desde"]]';
  const sabe = (uno: string, otro: string) =>
    conLoDeOtra(uno, otro, `(lambda suya: ${que})(dichos["calidad"].datos)`);
  const esperado = [{ p1: 2025, p7: 2024 }, 2025];
  assert.deepEqual(sabe(alla.cwd, aqui.cwd), esperado);
  assert.deepEqual(sabe(aqui.cwd, alla.cwd), esperado);
});

test('lo que se insistió en otra compu lo saben quien firma y quien revisa la calidad', () => {
  const [aqui, alla] = dos();
  const espera = { estado: 'espera_socio', insiste: true, resuelve: { quien: 'encargado' } };
  const una = { id: 'C1', ejercicio: '2026', que: 'Quita el ajuste', de: 'Raúl', ...espera };
  alla.dejar('correcciones', { version: 1, correcciones: [una] });
  const punto = 'next(p for p in dichos["calidad"].datos["puntos"] if p["clave"] == "discutido")';
  const pregunta = '__import__("firma.por_preguntar").por_preguntar.dicho(caso, caso.hoy)';
  const [mas, visto, antes] = conLoDeOtra(
    aqui.cwd,
    alla.cwd,
    `[antes["mas"], ${punto}, ${pregunta}]`,
  );
  assert.match(visto.texto, /^Una vez se insistió .* Una fue en la compu de Eva\./);
  // Allá se decide: aquí no detiene la fecha, y nadie la anota sin haberlo leído.
  for (const dice of [mas.join(), antes])
    assert.match(dice, /n la compu de Eva, una corrección espera que la decida el encargado/);
  // Lo que el revisor marca viendo una vale en la otra.
  assert.equal(conLoDeOtra(alla.cwd, aqui.cwd, punto).huella, visto.huella);

  // Y no la revisa quien corrigió allá.
  const sellar = `import json, sys
from pathlib import Path
from expediente import sellos
sellos.de_otra_compu(Path("."), "corregir", "Raúl", json.loads(sys.argv[1]))`;
  python(['-c', sellar, JSON.stringify({ ...una, insiste: { fecha: '2027-02-01' } })], {
    cwd: alla.cwd,
  });
  const { equipo } = conLoDeOtra(aqui.cwd, alla.cwd, 'dichos["calidad"].datos["excluye"]');
  assert.deepEqual(equipo, ['Julián Ortega', 'Raúl']);

  // Con el legajo cerrado ya no la decide nadie.
  const cerrar = `
from pathlib import Path
from expediente import avance, sellos
legajo = {"fechado": {"fecha": "2027-02-15"}, "cerrado": "2027-02-18T18:00:00.000Z", "cerro": "Ana"}
with avance.cambiar(Path("."), "2026") as este:
    este["legajo"] = legajo
sellos.solo(Path("."), "cerrar", {"ejercicio": "2026", "legajo": legajo})`;
  assert.equal(python(['-c', cerrar], { cwd: aqui.cwd }).salida, '');
  const quedo = conLoDeOtra(aqui.cwd, alla.cwd, 'antes["mas"]').join();
  assert.match(quedo, /la compu de Eva, una corrección se quedó esperando que la decida/);
});

test('el ajuste de un papel de otra compu detiene la fecha aunque su copia no esté en el legajo', () => {
  const aqui = auditoriaPorFirmar([{ nombre: 'Bancos', estado: 'pendiente' }]);
  const alla = auditoriaPorFirmar([{ nombre: 'Bancos', estado: 'por_corregir', corrida: 'c1' }]);
  conMaterialidad(aqui.cwd, 300_000);
  const dice = () => conLoDeOtra(aqui.cwd, alla.cwd, 'antes');
  assert.match(dice().mas.join(), /todavía no se leen los ajustes que propone un papel/);
  const ajuste = ['Falta un gasto', '7101', '1102', 350_000, -350_000, 'No lo aceptó'];
  conAjustes(alla.cwd, 'Bancos (100)', 'c1', [ajuste]);
  assert.match(dice().impide.join(), /\$350,000\.00 de más.* falta lo que concluye de ella/);
  // Tampoco deja de contar mientras allá se corrige.
  const seCorrige = `
from pathlib import Path
from expediente import avance
from papeles.hechura import corridas
corridas.anotar(".", "c1", entrega=["entregas/Bancos.xlsx"])
corridas.anotar(".", "c2", estado="corriendo", corrige={"de": "c1"})
with avance.cambiar(Path("."), "2026") as del_ano:
    avance.poner_estado(avance.buscar(del_ano, "100", "Bancos"), "elaborando", corrida="c2")`;
  assert.equal(python(['-c', seCorrige], { cwd: alla.cwd }).salida, '');
  assert.match(dice().impide.join(), /de un papel sin terminar.*\$350,000\.00 de más/);
});

test('un cambio del legajo no se termina mientras en otra compu falta aprobar lo que se cambió', () => {
  const [{ cwd, dejar }, otra] = dos();
  const guion = `
import sys
from pathlib import Path
from equipo.entre_compus import papeles
from equipo.publicado.armar import armar
alla = armar(Path(sys.argv[1]), "2026", {"pasadas": {}, "aplicadas": []}, {}, [], {})
alla |= {"persona": "Eva", "papeles": [{"rubro": "100", "nombre": "Bancos", "estado": "listo", "desde": "2027-06-03"}]}
papeles.las_demas = lambda *_: [alla]
from firma.legajo import cerrado
cerrado.abiertos = lambda _: [{"id": "X1", "fecha": "2027-06-02"}]
cerrado.terminar(Path("."), "2026", "X1", "Ana")`;
  const terminar = (como: string, aqui = cwd, alla = otra.cwd) =>
    python(['-c', como, alla], { cwd: aqui }).salida;
  assert.match(terminar(guion), /no se aprueba lo que se cambió: “Bancos”/);
  // Tampoco con lo que alguien contestó mientras estaba abierto, si su asistente no lo ha aplicado, aquí o allá.
  const sinOtras = guion.replace('"estado": "listo"', '"estado": "revisado"');
  dejar('pendientes', pendiente({}));
  const contestado = (fecha: string) => {
    const dicha = { id: 'P1', fecha, texto: 'Se ajusta.', quien: 'Ana' };
    writeFileSync(join(cwd, '_control/respuestas_pendientes.jsonl'), `${JSON.stringify(dicha)}\n`);
    return [terminar(sinOtras), terminar(sinOtras, otra.cwd, cwd)];
  };
  const [aqui, alla] = contestado('2027-06-03');
  assert.match(aqui!, /no se aplica lo que se decidió de “Duda”\. Aplícalo/);
  assert.match(alla!, /En la compu de Eva todavía no se aplica lo que se decidió de “Duda”/);
  assert.deepEqual(contestado('2027-06-01'), ['', ''], 'la de antes de cerrarlo se quedó así');
  // Ni con lo que apenas va para allá.
  const una = { rid: 'r1', para: 'de Eva', ejercicio: '2026', titulo: 'Póliza', eleccion: 'asi' };
  dejar('del_equipo', {
    version: 1,
    aplicadas: {},
    mandadas: { r1: { ...una, fecha: '2027-06-03' } },
  });
  const conCompu = sinOtras.replace('"persona"', '"compu": "de Eva", "persona"');
  assert.match(terminar(conCompu), /En la compu de Eva todavía no se recibe.+“Póliza”/);
  // La que mandó quien perdió su acceso antes de que la nube supiera de ella ya no se va a aplicar.
  dejar('del_equipo', { version: 1, aplicadas: {}, mandadas: {} });
  const deQuienSeFue = (mas: object) => {
    const suya = JSON.stringify({ ...una, fecha: '2027-06-03', ...mas });
    const fuera = `{"compu": "de Luis", "sin_acceso": True, "respuestas": [${suya}]}`;
    return terminar(conCompu.replace('[alla]', `[alla, ${fuera}]`));
  };
  assert.match(deQuienSeFue({ en_la_nube: 1 }), /todavía no se recibe/);
  assert.equal(deQuienSeFue({}), '');
});

test('quien concluye un riesgo ve el posible fraude sin decidir de un papel que lleva otra compu', () => {
  const [aqui, alla] = dos();
  const cubren = { RN2: [{ rubro: '100', papel: 'Bancos' }] };
  aqui.dejar('riesgos', { version: 1, ejercicios: { 2026: { cubren } } });
  const suyo = { rubro: '100', papel: 'Bancos', titulo: 'Pagos sin factura' };
  alla.dejar('pendientes', pendiente({ ...suyo, indicio: { de: 'las pólizas' } }));
  const dice = '[r["posible_fraude"] for r in dichos["evidencia"].datos["riesgos"]["riesgos"]]';
  assert.deepEqual(conLoDeOtra(aqui.cwd, alla.cwd, dice), [
    '',
    '“Pagos sin factura” (en la compu de Eva)',
  ]);
});

test('lo que se contó en otra compu se pregunta al fechar sólo si tampoco allá lo cita un papel', () => {
  const [aqui, alla] = dos();
  const titulo = 'Caja: Ñuñoa';
  const contar = (args: string[]) => alla.correr('toma.py', [...args, '--quien=Eva']).dicho;
  const { toma } = contar(['arqueo', `--titulo=${titulo}`, '--saldo=5000', '--fecha=2026-12-31']);
  const conteo = { denominaciones: { 1000: 3 }, vales: [], comprobantes: [], nota: '' };
  contar(['arqueo-contar', `--toma=${toma.id}`, `--conteo=${JSON.stringify(conteo)}`]);
  const seDice = () =>
    conLoDeOtra(
      aqui.cwd,
      alla.cwd,
      '__import__("firma.por_preguntar").por_preguntar.dicho(caso, caso.hoy)',
    );
  assert.match(seDice(), /Ningún papel cita lo que se contó en “Caja: Ñuñoa”/);
  const citarlo = `
import sys
from pathlib import Path
from openpyxl import Workbook
from expediente import avance
from papeles.hechura import corridas
libro = Workbook()
libro.create_sheet("Fuentes")["A4"] = sys.argv[1]
Path("entregas").mkdir(exist_ok=True)
libro.save("entregas/Bancos (AGENTE).xlsx")
corridas.anotar(Path("."), "una", ejercicio="2026", entrega=["entregas/Bancos (AGENTE).xlsx"])
with avance.cambiar(Path("."), "2026") as del_ano:
    del_ano["papeles"][0].update(estado="listo", corrida="una")`;
  const casos: [string, boolean][] = [
    ['Reembolsos de caja Ñuñoa.xlsx', true],
    ['Lo contado - Caja Ñuñoa 2 (31-12-2026).xlsx', true],
    ['Lo contado - Caja Ñuñoa (31-12-2026).xlsx', false],
    [`Conteo de “${titulo}”`, false],
  ];
  for (const [cita, falta] of casos) {
    assert.equal(python(['-c', citarlo, cita], { cwd: alla.cwd }).salida, '');
    assert.equal(/Ningún papel cita/.test(seDice()), falta, cita);
  }
});

// Lo que una regla lee y las demás compus no saben, con su porqué.
const SOLO_DE_CADA_COMPU = [
  'ajustes_leidos.json', // Lo que ya se leyó de sus libros; los ajustes van con cada papel.
  'aprendido_del_giro.json', // Sale de las demás auditorías que hay en cada compu.
  'borradores.json', // Dicen qué esperar, donde se compararon.
  'independencia_anual.json', // Cada compu los trae del despacho.
  'politicas.json',
  'tiempo.json', // Diría cuánto se tardó alguien.
];

test('lo que lee una regla de la firma lo saben también las demás compus, en cuanto cambia', () => {
  const nombres = ['Negocio en marcha', 'Saldos iniciales', 'Revelaciones contra las NIF'];
  const { cwd } = auditoriaPorFirmar(
    nombres.map(nombre => ({ nombre, estado: 'listo', corrida: 'c1' })),
  );
  listaParaFechar(cwd);
  const guion = `
import json
from datetime import date
from pathlib import Path
from equipo.decisiones.registro import DEL_EQUIPO
from equipo.en_comun import lugares
from equipo.publicado import armar
from expediente import archivos
from firma import por_preguntar
from firma.caso import Caso
from firma.cierre.escritos import para_el_legajo
aqui, control = Path(".").resolve(), Path(".").resolve() / "_control"
def lee(algo):
    leidos = set()
    archivos.al_leer = lambda ruta: leidos.add(Path(ruta).resolve())
    algo()
    return {ruta.name for ruta in leidos if ruta.parent == control}
caso = Caso(aqui, "2026", date(2027, 2, 20), abre=True)
publica = lee(lambda: armar.armar(aqui, "2026", DEL_EQUIPO.leer(aqui), {}, [], {}))
juntan = lee(lambda: lugares.leer(aqui, "2026"))
reglas = lee(lambda: (para_el_legajo(caso), por_preguntar.dicho(caso, caso.hoy)))
print(json.dumps([sorted(publica - {*armar.ARCHIVOS}), sorted(reglas - publica - juntan)]))`;
  const { salida } = python(['-c', guion], { cwd });
  const [sinVigilar, soloAqui] = JSON.parse(salida.trim().split('\n').at(-1)!);
  assert.deepEqual(sinVigilar, [], 'cambian y no se vuelve a dejar dicho');
  assert.deepEqual(soloAqui, SOLO_DE_CADA_COMPU);
});

const DE_2026 = (suyo: unknown) => ({ version: 1, ejercicios: { 2026: suyo } });
const SE_SABE: Record<string, Record<string, unknown>> = {
  'una señal de sus cifras': {
    senales: DE_2026({
      fecha: '2027-02-18',
      actual: { nombre: 'B.xlsx' },
      senales: [{ clave: 'neta', nombre: 'Pérdida', texto: 'Perdió', hay: true }],
    }),
  },
  'un pendiente que pone en duda que siga': {
    pendientes: { pendientes: pendiente({ tema: 'Empresa en funcionamiento' }).pendientes },
  },
  'un pendiente sin contestar que pasa la materialidad': {
    pendientes: { pendientes: pendiente({ materialidad: 'global' }).pendientes },
  },
  'si alcanza lo que se revisó antes de bajar la materialidad': {
    pendientes: {
      pendientes: pendiente({ tema: 'Materialidad', hecho_con: { global: 9 } }).pendientes,
    },
  },
  'una corrección que pesa y ya entró, sin aplicar': {
    correcciones: {
      version: 1,
      correcciones: [
        {
          id: 'C1',
          ejercicio: '2026',
          estado: 'con_fundamento',
          que: 'Reservar a Sur',
          aviso: { tipo: 'criterio', monto: 4_250_000 },
        },
      ],
    },
  },
  'lo que contestó el cliente, sin confirmar': {
    respuestas: {
      version: 1,
      respuestas: [{ id: 'R1', ejercicio: '2026', de: 'cliente', estado: 'por_leer', texto: 'x' }],
    },
  },
  'un balance que no cuadra': {
    cuadre_final: DE_2026({
      fecha: '2027-02-18',
      unidad: null,
      por: 1,
      archivos: {},
      fuera: [],
      sin_leer: [],
      partes: {
        sumas: { balance: true, revisados: 1, completas: true },
        papeles: { revisados: 1, a_mano: [] },
      },
      diferencias: [
        { tipo: 'balance', columna: 'actual', importe: 100, cifra: 90, diferencia: 10 },
      ],
    }),
  },
  'una deficiencia de la carta anterior que sigue': {
    observaciones: DE_2026([
      {
        id: 'O1',
        titulo: 'Compras',
        observado: 'Sin pedido',
        significativa: true,
        seguimiento: [{ estado: 'sigue' }],
      },
    ]),
  },
  'lo que faltaba en las notas, según una versión de antes': {
    revelaciones: DE_2026({
      huella: 'otra',
      fecha: '2027-02-01',
      cuantas: { falta: 1 },
      faltan: [{ estado: 'falta', carta: false, tema: 'Impuestos', falta: 'La tasa' }],
    }),
  },
  'una provisión que falta': {
    litigios: {
      version: 1,
      cartas: [{ id: 'L1', ejercicio: '2026', abogado: 'Norte', asuntos: [] }],
      hallado: { 2026: { provisiones: [500_000], honorarios: 0, por_revelar: 0 } },
    },
  },
  'un componente del grupo': {
    grupo: DE_2026({
      subsidiarias: 'consolida',
      componentes: [{ id: 'G1', nombre: 'Sur', quien: 'otro', despacho: 'D', pasos: {} }],
    }),
  },
  'un registro dañado': { correcciones: 'dañado' },
};

test('lo que detiene la fecha, lo que se pregunta antes y lo que dicen los documentos es lo mismo, lo sepa la compu que sea', () => {
  const [{ cwd }] = dos();
  listaParaFechar(cwd);
  // Una corrección o un pendiente que espera al socio no va aquí: se decide en su compu, y en las demás se pregunta.
  const guion = `
import json, re, shutil, sys
from datetime import date
from pathlib import Path
from equipo.entre_compus import papeles
otras = []
papeles.las_demas = lambda *_: otras
from equipo.entre_compus.sin_acceso import lo_que_queda
from equipo.publicado.armar import armar
from expediente import calidad, sellos
from expediente.pendientes import PENDIENTES
from firma import por_preguntar, visor
from firma.calidad.puntos import DE_TODAS
from firma.caso import Caso
from firma.correcciones import esperan_en_las_demas
nada, hoy = Path(".").resolve(), date(2027, 2, 20)
def ve(aqui, alla, ya_no_entra=False):
    otras[:] = []
    suyo = {**armar(alla, "2026", {"pasadas": {}, "aplicadas": []}, {}, [], {}), "persona": "Eva", "ejercicio": "2026"}
    otras[:] = [json.loads(json.dumps(lo_que_queda(aqui, suyo, []) if ya_no_entra else suyo))]
    caso = Caso(aqui, "2026", hoy)
    dichos = visor.preguntar(caso)
    documentos = {uno["titulo"]: re.findall(r"^##.*|\\*\\*\\[.*?\\]", uno["markdown"], re.M) for uno in dichos["cierre"].datos["documentos"]}
    detiene = [clave for clave, dicho in dichos.items() for _ in dicho.impide]
    antes = por_preguntar.dicho(caso, hoy).replace(", en la compu de Eva,", "")
    return [detiene, [una for dicho in dichos.values() for una in dicho.incorrecciones], antes, documentos]
# Otro socio ya revisó su calidad: lo que después cambie también se pregunta.
revisada, cambian = Path(sys.argv[2], "revisada"), []
shutil.copytree(nada, revisada)
def decide(casa, cual, **dicho):
    dicho |= {"nombre": "Rosa", "persona_id": "p9"}
    sellos.de_otra_compu(casa, calidad.CLASE, "Rosa", calidad.lo_que_se_sella("2026", cual, dicho))
    with calidad.CALIDAD.cambiar(casa) as dato:
        dato["ejercicios"].setdefault("2026", {})[cual] = dicho
decide(revisada, "decision", lleva="si", razon="x", sabia={}, revisor={"persona_id": "p9", "nombre": "Rosa"}, fecha="2027-02-10")
vio = {uno["clave"]: uno["huella"] for uno in visor.lo_que_dice(revisada, "2026", hoy, "calidad").datos["puntos"]}
decide(revisada, "terminada", conclusion="x", sin_marcar=[], puntos={c: vio[c] for c in DE_TODAS}, papeles=[], de="2027-02-10", fecha="2027-02-11")
casos = [(antes, *caso) for antes in (nada, revisada) for caso in json.loads(sys.argv[1]).items()]
for n, (antes, que, registros) in enumerate(casos):
    sabe = Path(sys.argv[2], str(n))
    shutil.copytree(antes, sabe)
    for nombre, dice in registros.items():
        ruta = sabe / "_control" / f"{nombre}.json"
        habia = json.loads(ruta.read_text()) if ruta.exists() else {}
        ruta.write_text("{" if dice == "dañado" else json.dumps({**habia, **dice}))
    if antes == revisada:
        decide(sabe, "vistos", de="2027-02-11", puntos=vio)  # Todo lo que vio sólo lo sabe la compu donde la terminó.
    aqui, alla = ve(sabe, antes), ve(antes, sabe)
    cambian.append([que, aqui != ve(antes, antes), aqui, alla, ve(antes, sabe, ya_no_entra=True)[0]])
fraude = Path(sys.argv[2], "fraude")
shutil.copytree(nada, fraude)
with PENDIENTES.cambiar(fraude) as dato:
    dato["pendientes"].append({"id": "P1", "ejercicio": "2026", "estado": "abierta", "titulo": "¿Es fraude?", "resuelve": "socio", "tema": "Empresa en funcionamiento"})
    dato["pendientes"].append({"id": "P2", "ejercicio": "2026", "estado": "abierta", "titulo": "Falta el contrato", "materialidad": "global"})
    dato["pendientes"].append({"id": "P3", "ejercicio": "2026", "estado": "abierta", "titulo": "¿Se reclasifica?"})
    de_lejos = {"titulo": "Julián pide un cambio", "observado": "Faltan los dólares", "pide_cambio": "sin firma"}
    dato["pendientes"].append({"id": "P4", "ejercicio": "2026", "estado": "abierta", **de_lejos})
    alcanza = {"titulo": "¿Alcanza lo revisado?", "tema": "Materialidad", "hecho_con": {"global": 9}}
    dato["pendientes"].append({"id": "P5", "ejercicio": "2026", "estado": "abierta", **alcanza})
insistio = {"id": "C1", "ejercicio": "2026", "estado": "espera_socio", "insiste": True, "que": "Quitar la estimación"}
de_su_pendiente = {**insistio, "id": "C3", "origen": "pendiente", "que": "P3: No, es de este año."}
Path(fraude, "_control/correcciones.json").write_text(json.dumps({"version": 1, "correcciones": [insistio, {**insistio, "id": "C2", "papel": "Uno que ahí no se aprobó"}, de_su_pendiente]}))
sin_decidir = [ve(nada, fraude, ya_no_entra=True)[2], *visor.lo_que_dice(nada, "2026", hoy, "marcha").impide]
cerrada = Caso(nada, "2026", hoy)
vars(cerrada)["avance"] = {**cerrada.avance, "legajo": {"cerrado": "2027-05-01"}}
sin_decidir.append(" ".join(esperan_en_las_demas(cerrada)))
otras.append({"pendientes": [{"titulo": "¿es fraude?"}, {"titulo": "Julián pide un cambio"}], "resueltos": [{"titulo": "¿Alcanza lo revisado?"}]})
ya_se_pregunta = por_preguntar.dicho(Caso(nada, "2026", hoy), hoy)
otras[0]["papeles"] = [{"rubro": "500", "nombre": "Sólo de Eva", "estado": "revisado"}]
# También si aquí repitió su título el asistente, en uno que él mismo puede cerrar.
con_el_titulo = Caso(nada, "2026", hoy)
vars(con_el_titulo)["pendientes"] = [{"id": "P9", "titulo": "¿Alcanza lo revisado?", "materialidad": "menor", "estado": "abierta"}]
de_lo_suyo = por_preguntar.dicho(con_el_titulo, hoy)
otras[1]["resueltos"][0]["otra_vez"] = True
otra_vez = por_preguntar.dicho(Caso(nada, "2026", hoy), hoy)
# Lo decidió, su asistente ya lo tomó, y sigue abierto porque espera algo más.
Path(fraude, "_control/correcciones.json").unlink()
with PENDIENTES.cambiar(fraude) as dato:
    dato["pendientes"][0]["atendida_hasta"] = "2027-02-01"
decidido = [ve(nada, fraude, ya_no_entra)[2] for ya_no_entra in (False, True)]
Path(fraude, "_control/respuestas_pendientes.jsonl").write_text('{"id": "P1", "fecha": "2027-02-01", "texto": "No lo es."}\\n')
decidido += [ve(nada, fraude, ya_no_entra)[2] for ya_no_entra in (False, True)]
print(json.dumps([cambian, sin_decidir, [ya_se_pregunta, de_lo_suyo, otra_vez], [" quien firma" in una for una in decidido]]))`;
  const args = ['-c', guion, JSON.stringify(SE_SABE), carpetaPasajera()];
  const { codigo, salida } = python(args, { cwd });
  assert.equal(codigo, 0, salida);
  const [cambian, sinDecidir, [yaSePregunta, deLoSuyo, otraVez], esperaAlSocio] = JSON.parse(
    salida.trim().split('\n').at(-1)!,
  );
  assert.match(
    sinDecidir[0],
    /ya no tiene acceso, quien firma no decidió “¿Es fraude\?”, “¿Se reclasifica\?” y “Quitar la estimación”:/,
  );
  assert.match(sinDecidir[0], /pasa la materialidad sigue abierto: “Falta el contrato” \(/);
  assert.match(sinDecidir[1], /hay señales .*\(en la compu de Eva, “¿Es fraude\?”\) y su papel/);
  assert.match(
    sinDecidir[2],
    /no decidió “¿Es fraude\?”, “¿Se reclasifica\?” y “Quitar la estimación”$/,
    'ya cerrado, nadie lo pregunta otra vez',
  );
  assert.match(sinDecidir[0], /de “Faltan los dólares”.* no ha entrado/);
  assert.doesNotMatch(yaSePregunta, /fraude|dólares|Alcanza/, 'ya se anotó en una tercera');
  assert.match(
    deLoSuyo,
    /“¿Alcanza lo revisado\?”, en la compu de Eva, sigue abierto: .* otra vez, con el mismo título/,
    'la tercera contestó de sus papeles, no de los de Eva',
  );
  assert.doesNotMatch(otraVez, /Alcanza/, 'alguien lo preguntó otra vez, y se contestó');
  assert.deepEqual(esperaAlSocio, [true, true, false, false]);
  for (const [que, dice, aqui, alla, sinAcceso] of cambian) {
    assert.ok(dice, `${que}: ninguna regla lo dice`);
    assert.deepEqual(alla, aqui, que);
    assert.deepEqual(sinAcceso, aqui[0], `${que}, en una compu que ya no entra`);
  }
});
