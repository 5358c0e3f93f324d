import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { python } from '../../de-prueba.ts';

test('con una plantilla de Word el papel se hace, y de una con contraseña se dice eso', () => {
  const cwd = join(carpetaPasajera(), 'Añil');
  mkdirSync(join(cwd, '_control'), { recursive: true });
  writeFileSync(join(cwd, '_control/alta.json'), JSON.stringify({ ejercicios: { 2026: {} } }));
  const guion = `
from pathlib import Path
from docx import Document
from expediente import Falla
from fuentes.plantillas.puestas import CARPETA
from papeles.hechura import encargo, entregas
trabajo = Path.cwd()
(trabajo / CARPETA).mkdir()
Document().save(str(trabajo / CARPETA / "Carta.docx"))
(trabajo / CARPETA / "Arqueo.xlsx").write_bytes(bytes.fromhex("D0CF11E0A1B11AE1"))
for papel in ("Carta", "Arqueo"):
    entrada = {"id": papel, "trabajo": str(trabajo), "ejercicio": "2026", "rubro": "500", "papel": papel}
    encargo.poner_la_mesa(entrada)
    try:
        print(encargo.escribir(entrada))
    except Falla as falla:
        print(falla)
entregas.darle_su_nombre(trabajo, "Carta", "Carta")
print(entregas.terminados(trabajo, "Carta"))`;
  const { salida } = python(['-c', guion], { cwd });
  assert.match(salida, /“Plantilla\.docx”.*escribir_documento/);
  assert.match(salida, /La plantilla de “Arqueo” tiene contraseña o está dañada.*\n\[\]\n$/);
});

test('a quien hace un papel se le dice hasta qué día va y con qué materialidad', () => {
  const cwd = join(carpetaPasajera(), 'Añil');
  mkdirSync(join(cwd, '_control'), { recursive: true });
  const escribir = (nombre: string, dato: object) =>
    writeFileSync(join(cwd, '_control', nombre), JSON.stringify(dato));
  escribir('alta.json', { empresa: 'Añil', ejercicios: { 2026: {}, 2027: {} } });
  const cifras = { global: 290000, ejecucion: 203000, trivial: 14500 };
  escribir('pendientes.json', { pendientes: [], materialidades: { 2026: cifras } });
  const decidida = {
    preliminar: { desde: '2026-01', hasta: '2026-09', corte: '2026-09-30' },
    final: { desde: '2026-10', hasta: '2026-12', cierre: '2026-12-31' },
  };
  const cuentas = [
    { cuenta: '1101 Caja', saldo: 25_000 },
    { cuenta: '1102 Bancos', saldo: 1, papeles: ['Bancos'] },
    { cuenta: '6110 Sobrantes de caja', saldo: 80, papeles: ['Arqueo'] },
  ];
  const rubros = [{ clave: '500', nombre: 'Efectivo', cuentas }];
  const encargo = (visitas?: object, mas = '', papeles: object[] = []) => {
    escribir('avance.json', { ejercicios: { 2026: { rubros, papeles, visitas } } });
    const guion = `
from pathlib import Path
from papeles.hechura import encargo
print(encargo.escribir({"id": "c1", "trabajo": str(Path.cwd()), "ejercicio": "2026", "rubro": "500", "papel": "Arqueo"${mas}}))`;
    return python(['-c', guion], { cwd }).salida;
  };
  const preliminar = encargo({ decidida, abierta: 'preliminar' });
  assert.match(preliminar, /^Corte: 30 de septiembre de 2026\./m);
  assert.match(
    preliminar,
    /^Materialidad, en pesos: \$290,000 la global, \$203,000 la de ejecución/m,
  );
  // La que nadie ha decidido también sirve para escoger qué se ve, y se dice.
  escribir('pendientes.json', {
    pendientes: [],
    materialidades: {},
    materialidades_recomendadas: { 2026: { ...cifras, fecha: '2026-10-09T18:00:00.000Z' } },
  });
  assert.match(encargo(), /^Materialidad, en pesos: \$290,000 la global.* nadie la ha decidido/m);
  assert.match(encargo({ decidida, abierta: 'final' }), /^Corte: 31 de diciembre de 2026\./m);
  // Sin decir el día, hasta donde dice el panel.
  const sinDias = {
    preliminar: { desde: '2026-01', hasta: '2026-09' },
    final: { desde: '2026-10', hasta: '2026-12' },
  };
  for (const [abierta, corte] of [
    ['preliminar', '30 de septiembre'],
    ['final', '31 de diciembre'],
  ])
    assert.match(encargo({ decidida: sinDias, abierta }), new RegExp(`^Corte: ${corte}`, 'm'));
  // Al corregir uno de la preliminar no se le ponen más meses.
  const yaEnLaFinal = { decidida, abierta: 'final', abierta_desde: '2027-01-11T15:00:00.000Z' };
  for (const [hecho, corte] of [
    ['20261009-170000', '30 de septiembre'],
    ['20270115-170000', '31 de diciembre'],
  ])
    assert.match(
      encargo(yaEnLaFinal, `, "corrige": {"de": "${hecho}", "que": [{"que": "El total"}]}`),
      new RegExp(`^Corte: ${corte}`, 'm'),
    );
  // El de lo que pasó después no se queda en el cierre.
  const posteriores = encargo({ decidida, abierta: 'final' }, ', "papel": "Hechos posteriores"');
  assert.match(posteriores, /^Corte: 31 de diciembre de 2026\. .*hasta el día del informe/m);
  // El que se hizo en la preliminar se completa: parte de lo que se entregó.
  mkdirSync(join(cwd, '_control/corridas/antes'), { recursive: true });
  mkdirSync(join(cwd, 'entregas'));
  writeFileSync(join(cwd, 'entregas/Arqueo (AGENTE).xlsx'), '');
  escribir('corridas/antes/estado.json', { entrega: ['entregas/Arqueo (AGENTE).xlsx'] });
  // Lo que alguien le cambió a mano ya se aprobó: nadie lo busca después en el nuevo.
  const cambios = ['revisado', 'abierto'].map((estado, n) => ({
    id: `H${n + 1}`,
    corrida: 'antes',
    estado,
    celdas: [{ celda: 'Caja!B5', clase: 'nueva', antes: '', ahora: `Vale ${n}` }],
  }));
  escribir('cambios_fuera.json', { version: 1, cambios });
  const completa = encargo({ decidida, abierta: 'final' }, ', "completa": {"de": "antes"}');
  assert.match(completa, /visita preliminar, ahora con el año entero.*Arqueo \(AGENTE\)\.xlsx/);
  assert.match(completa, /a mano, y se aprobó.*: Caja!B5, “” → “Vale 0”\.$/m);
  // El año que sigue sabe dónde está el que se terminó aquí.
  const aprobado = { rubro: '500', nombre: 'Arqueo', estado: 'revisado', corrida: 'antes' };
  const deAntes = encargo(undefined, ', "ejercicio": "2027"', [aprobado]);
  assert.match(deAntes, /^El del año pasado: .*Arqueo \(AGENTE\)\.xlsx\./m);
  // Lo que contó alguien del despacho con su celular no está en ninguna carpeta.
  const conteo = { fecha: '2026-09-30', ejercicio: '2026', renglones: [], agregados: [] };
  const caja = { ...conteo, tipo: 'arqueo' };
  const suelto = {
    ...conteo,
    tipo: 'inventario',
    arqueo: null,
    agregados: [{ descripcion: 'Tubo' }],
  };
  const tomas = [
    // Sólo se anotó lo que se vio en el almacén.
    { ...suelto, id: 't-0', titulo: 'Patio' },
    { ...caja, id: 't-1', titulo: 'Caja chica', arqueo: { contado: { vales: [] }, antes: [] } },
    { ...caja, id: 't-2', titulo: 'Caja de Mérida', arqueo: { contado: null, antes: [] } },
  ];
  escribir('toma.json', { version: 1, tomas, quitadas: [], recibidos: {}, aparte: {} });
  assert.match(
    encargo(),
    /“Patio”: .*\n.*“Caja chica”: `toma\.py ver --toma t-1`.* Conteo de “Caja chica”\n(?![\s\S]*Mérida)/,
  );
  // Lo que está en otra compu del equipo no lo da por no contado: dice a quién pedírselo.
  const alla = `
from pathlib import Path
from papeles.hechura import encargo
encargo.las_demas = lambda *_: [{"persona": "Laura", "tomas": [{"titulo": "Almacén", "contados": 12}, {"titulo": "Patio", "contados": 0}]},
  {"persona": "Eva", "sin_acceso": True, "tomas": [{"titulo": "Sur", "contados": 3}]}]
print(encargo._lo_contado(Path.cwd(), "2026"))`;
  const enOtras = python(['-c', alla], { cwd }).salida;
  assert.match(enOtras, /“Almacén” sólo está en la compu de Laura\.(?![\s\S]*Patio)/);
  // A quien ya no está en el despacho no se le puede pedir.
  assert.match(enOtras, /“Sur” .* de Eva, que ya no tiene acceso\. .*contarlo otra vez$/m);
  // Ni lo que se bajó del SAT.
  const sat = join(`${cwd} (espejos)`, '2026/sat');
  assert.ok(!encargo().includes(sat));
  mkdirSync(sat, { recursive: true });
  writeFileSync(join(sat, 'bajada.json'), '{}');
  assert.ok(encargo().includes(`- del SAT: ${sat}.`));
  // Lo que se halló al compararlo es de un año y de un día: afuera está el último que se comparó, que puede ser otro.
  assert.doesNotMatch(encargo(), /sat_pruebas/);
  const comparado = { ejercicios: { 2026: { cuando: '2026-10-09T18:00:00.000Z' } } };
  escribir('sat_pruebas.json', comparado);
  assert.match(encargo(), /el 9 de octubre de 2026 lo dice .*sat_pruebas\.json, en .*`2026`/);
  // Si no es todo el año, lo sabe antes de sumarlo.
  for (const [estado, hasta, frase] of [
    ['pedida', '2026-12-31', /todavía falta bajar una parte/],
    ['hecha', '2026-09-30', /sólo llega hasta el 30 de septiembre de 2026/],
  ] as const) {
    const partes = [{ estado, desde: '2026-01-01T00:00:00' }];
    const bajada = { ejercicio: '2026', rfc: 'NOR010101AA1', hasta, partes };
    writeFileSync(join(sat, 'bajada.json'), JSON.stringify(bajada));
    assert.match(encargo(), frase);
  }
  // Lo que ya se le dejó al encargado no se le deja otra vez, y vale lo que contestó.
  const suyo = { ejercicio: '2026', rubro: '500', papel: 'Arqueo', estado: 'abierta' };
  const pendientes = [
    { ...suyo, id: 'P1', titulo: 'Un vale sin firma' },
    { ...suyo, id: 'P2', titulo: 'La comisión' },
    { ...suyo, id: 'P3', titulo: 'De otro', papel: 'Bancos' },
    { ...suyo, id: 'P4', titulo: 'El faltante' },
  ];
  escribir('pendientes.json', { pendientes, materialidades: {} });
  const dicha = { id: 'P2', quien: 'Laura', texto: 'Déjala pasar.', fecha: '2026-10-09' };
  // Lo que insistió contra un aviso no vale mientras no se autorice.
  const insistida = { ...dicha, id: 'P4', texto: 'Es de mayo', insiste: true };
  writeFileSync(
    join(cwd, '_control/respuestas_pendientes.jsonl'),
    [dicha, insistida].map(una => `${JSON.stringify(una)}\n`).join(''),
  );
  const dejado =
    /- P1, “Un vale sin firma”\. Sin contestar\.\n- P2, “La comisión”\. Laura: “Déjala pasar\.”\n- P4, “El faltante”\. Laura: “Es de mayo”(.*)\n\n/;
  assert.match(dejado.exec(encargo())![1]!, /no se ha autorizado: no se aplica/);
  const autorizada = { ...suyo, id: 'C9', origen: 'pendiente', que: 'P4: Es de mayo' };
  escribir('correcciones.json', { correcciones: [{ ...autorizada, estado: 'aplicada' }] });
  assert.equal(dejado.exec(encargo())![1], '');
  // Lo que mandó o contestó el cliente le llega como suyo, aunque antes alguien haya dicho otra cosa.
  const delCliente = { quien: 'Ana', texto: 'No hay vale', respuesta: 'R1', de: 'cliente' };
  const cierres = [delCliente, { quien: 'Varemo', texto: 'Llegó', cerrada_con: 'Cobro.pdf' }];
  escribir('pendientes.json', {
    pendientes: cierres.map((respuesta, n) => ({
      ...pendientes[n],
      estado: 'resuelta',
      respuesta,
    })),
    materialidades: {},
  });
  const actas = { id: 'S1', pide: 'Las actas', estado: 'recibida', llego: { dijeron: 'No\nhubo' } };
  escribir('solicitudes.json', { ejercicios: { 2026: { solicitudes: [actas] } } });
  const conLoSuyo = encargo();
  assert.match(conLoSuyo, /sin firma”\. Contestó el cliente .*“No hay vale”\n/);
  assert.match(conLoSuyo, /“Déjala pasar\.” Se cerró con “Cobro\.pdf”/);
  assert.match(conLoSuyo, /contestó el cliente .*\n- Las actas: “No hubo” Ya no se le pide\./);
  // Lo que ya se supuso tampoco se supone otra vez.
  const cierre = { que: 'Es suya', fuente: { carpeta: 'cliente', ruta: 'Actas/Acta.pdf' } };
  const supuesto = { ...suyo, id: 'U1', que: 'La caja es suya', estado: 'confirmado', cierre };
  escribir('supuestos.json', { supuestos: [supuesto] });
  assert.match(
    encargo(),
    /- U1, “La caja es suya”\. Lo confirmó otro asistente con “Acta\.pdf”\.\n/,
  );
  // Ni se pregunta lo que alguien ya aclaró, aunque el asistente del chat ya lo haya leído.
  const platicado = [
    { t: '1', tipo: 'aclaracion', ...suyo, texto: 'La caja de Mérida se cerró en mayo.' },
    { t: '2', tipo: 'aclaracion', ...suyo, texto: 'No hay vales.', aviso: { por_que: 'Sí hay' } },
    { t: '3', tipo: 'tomadas', hasta: '1' },
  ];
  const renglones = platicado.map(una => `${JSON.stringify(una)}\n`).join('');
  writeFileSync(join(cwd, '_control/platicas.jsonl'), renglones);
  assert.match(
    encargo(),
    /^Lo que la gente aclaró de él, como lo anotó otro asistente .*: La caja de Mérida se cerró en mayo\.$/m,
  );
  // Lo que ya se decidió de él vale otra vez; al corregirlo, sólo cambia lo que se pide.
  const pedida = { ...suyo, id: 'C1', estado: 'aplicada', que: 'Sólo las cajas de más de $5,000' };
  escribir('correcciones.json', {
    correcciones: [pedida, { ...pedida, id: 'C2', que: 'Otra', papel: 'Bancos' }],
  });
  assert.match(
    encargo(),
    /^Lo que ya se decidió de él: entró “Sólo las cajas de más de \$5,000”$/m,
  );
  assert.doesNotMatch(encargo(undefined, ', "corrige": {"que": "x", "de": "c0"}'), /ya se decidió/);
  // Quien lo revisa también lo sabe: eso no es un error.
  const sabido = `
from pathlib import Path
from papeles.hechura import encargo
print(encargo.lo_que_ya_se_sabe(Path.cwd(), "2026", "500", "Arqueo"))`;
  assert.match(
    python(['-c', sabido], { cwd }).salida,
    /“Sólo las cajas.*\n[\s\S]*Laura: “Déjala pasar/,
  );
  // Al aprobarlo, éstas se dan por revisadas.
  assert.match(encargo(), /^Cuentas que revisa: 1101 Caja; 6110 Sobrantes de caja$/m);
  // El de la norma no lo dice el alcance: lo dice la matriz.
  const cubren = { RN1: [{ rubro: '500', papel: 'Arqueo' }] };
  escribir('riesgos.json', { ejercicios: { 2026: { riesgos: [], cubren } } });
  assert.match(encargo(), /matriz de riesgos: Fraude en el .*ingresos, que es significativo$/m);
  // Si otro papel del alcance dice que es significativo, también lo es para éste.
  const enLaMatriz = { id: 'R1', riesgo: 'Que falte EFECTIVO' };
  escribir('riesgos.json', {
    ejercicios: { 2026: { riesgos: [enLaMatriz], cubren: { R1: cubren.RN1 } } },
  });
  const otro = { rubro: '500', nombre: 'Bancos', riesgo: 'Que falte efectivo' };
  assert.match(
    encargo(undefined, '', [{ rubro: '500', nombre: 'Arqueo' }, otro]),
    /matriz de riesgos: Que falte EFECTIVO, que es significativo$/m,
  );
  // El de su alcance sigue siendo suyo aunque después se anote que otro papel también lo prueba.
  const deSuAlcance = { rubro: '500', nombre: 'Arqueo', riesgo: 'Que falte efectivo' };
  const tambien = `import json, sys
from pathlib import Path
from expediente import avance, riesgos
[uno] = riesgos.de_la_planeacion(avance.leer(Path.cwd(), "2026"))
with riesgos.RIESGOS.cambiar(Path.cwd()) as dato:
    dato["ejercicios"]["2026"]["cubren"] = {uno["id"]: [{"rubro": "500", "papel": "Bancos"}]}`;
  encargo(undefined, '', [deSuAlcance]);
  python(['-c', tambien], { cwd });
  assert.match(encargo(undefined, '', [deSuAlcance]), /matriz de riesgos: Que falte efectivo, que/);
  // Si se hace otra vez, que no vuelva a pasar lo que halló su revisión.
  const papeles = [{ rubro: '500', nombre: 'Arqueo', corregir: [{ n: 1, que: 'Falta el total' }] }];
  assert.match(encargo(undefined, '', papeles), /su revisión en el de antes:\n1\) Falta el total/);
  assert.match(encargo(), /\[Encargo de un papel\](?![\s\S]*(?:Corte:|Quién auditó))/);
  // Del que no tiene instructivo, la guía dice qué lleva; lo que se enseñó en otra auditoría sólo la completa.
  escribir('instructivos_de_otras.json', { papeles: { 'Auditoría de grupo': ['Pide el mapa.'] } });
  const deGrupo = encargo(undefined, ', "papel": "Auditoría de grupo"');
  assert.match(deGrupo, /^1\..*\. De éste se habla en “Si la empresa encabeza un grupo”: léelo/m);
  // En una primera auditoría, lo del año pasado no lo revisó este despacho.
  const anterior = { audito: 'otro', nombre: 'Auditores del Norte, S.C.' };
  escribir('saldos_iniciales.json', { ejercicios: { 2026: { anterior } } });
  assert.match(
    encargo(),
    /^Quién auditó 2025: otro despacho \(Auditores del Norte, S\.C\.\): ésta/m,
  );
});
