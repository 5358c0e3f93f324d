// El resumen de una copia cuenta lo mismo que el panel de la compu que lleva la auditoría.
import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { masNueva } from '../../../app/agenda/agenda/comun/mas_nueva.ts';
import { esperaRespuesta, teEspera } from '../../../app/agenda/teespera/comun/teespera.ts';
import { porContestar } from '../../../app/asistente/sesiones/comun/tarjeta.ts';
import { puerta } from '../../../app/cimientos/carpetas/principal/puerta.ts';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { comoVa, contar } from '../../../app/cimientos/panel/comun/estados.ts';
import { leerVisitas } from '../../../app/cimientos/panel/comun/visitas.ts';
import { delEjercicio } from '../../../app/cimientos/panel/principal/avance.ts';
import { nuevaVuelta } from '../../../app/cimientos/panel/principal/fuentes.ts';
import { resumenJunto } from '../../../app/distancia/copias/comun/juntar.ts';
import { cadaPapelUnaVez } from '../../../app/distancia/copias/comun/una_vez.ts';
import { esperaDeOtras } from '../../../app/distancia/mirar/comun/otras.ts';
import { porDecidir, porPlaticar } from '../../../app/distancia/mirar/comun/por_decidir.ts';
import { leerCopia, leerEncabezado } from '../../../app/distancia/mirar/principal/carpeta.ts';
import { loQueChoco } from '../../../app/dudas/correcciones/principal/clave.ts';
import { claveDeLosPendientes } from '../../../app/dudas/pendientes/principal/clave.ts';
import { crudas, tarjetaDe } from '../../../app/dudas/tarjetas/principal/leer.ts';
import { programa, python } from '../../de-prueba.ts';

test('con dos años abiertos, en lo que sale de cada uno van sus preguntas y las de la ficha; la de la materialidad, no', () => {
  const { salida } = python([
    '-c',
    `
import json, sys
from pathlib import Path
from distancia.copias.contenido import _preguntas
from equipo.publicado.preguntas import preguntas
from expediente import alta, por_confirmar
from expediente.materialidad import recomendar
from expediente.preguntas import preguntar, proponer_ficha
trabajo = Path(sys.argv[1])
(trabajo / "_control").mkdir()
(trabajo / "_control/alta.json").write_text('{"ejercicios": {"2026": {}, "2027": {}}}')
for ano in ("2026", "2027"):
    with alta.en_el_ano(trabajo, ano):
        preguntar(trabajo, [{"tipo": "si_no", "titulo": ano, "pregunta": "¿Sí?"}])
proponer_ficha(trabajo, {"seccion": 1, "texto": "Vende por internet", "evidencia": "Su página"})
por_confirmar.dejar(trabajo, "2027", "contestar", por_confirmar.PorAnotar("Fechas", "La carta", "calendario", [], "", [{"cual": "carta"}]))
recomendar(trabajo, "2026", {"global": 3, "ejecucion": 2, "trivial": 1}, "Los ingresos")
print(json.dumps([
    [[una["id"] + " se anota" * una.get("se_anota", 0) for una in lista] for lista in (_preguntas(trabajo, ano)["abiertas"], preguntas(trabajo, ano, {}, set()))]
    for ano in ("2026", "2027")
]))`,
    carpetaPasajera(),
  ]);
  const [de2026, de2027] = [
    ['Q1', 'Q3'],
    ['Q2', 'Q3', 'Q4 se anota'],
  ];
  assert.deepEqual(JSON.parse(salida), [
    [de2026, de2026],
    [de2027, de2027],
  ]);
});

test('va antes la copia que sabe de la materialidad, ya decidida o apenas recomendada, que la que movió después otra cosa', () => {
  const version = (hora: string, de: string) => ({
    vale: { valor: {}, cuando: `2026-12-30T${hora}:00.000Z`, de: de.repeat(12), vio: {} },
  });
  const visitas = { 'visitas/decidida': version('09:00', 'a') };
  const guion = `
import sys
from pathlib import Path
from distancia.copias.resumen import _lo_ultimo_en_comun
print(_lo_ultimo_en_comun(Path(sys.argv[1]), "2026"))`;
  const laPrimera = (sabe: Record<string, object>) => {
    const copias = Object.entries(sabe).map(([de, lugares]) => {
      const trabajo = carpetaPasajera();
      mkdirSync(join(trabajo, '_control'));
      const dicho = { version: 1, ejercicios: { 2026: { lugares: { ...visitas, ...lugares } } } };
      writeFileSync(join(trabajo, '_control', 'en_comun.json'), JSON.stringify(dicho));
      const en_comun = python(['-c', guion, trabajo]).salida.trim();
      return { de, hora: de === 'luis' ? '13' : '12', resumen: { en_comun } };
    });
    return copias.toSorted(masNueva)[0]!.de;
  };
  const revision = { 'calidad/decision': version('11:00', 'a') };
  for (const [deAna, deLuis] of [
    [
      { 'materialidad/decidida': version('10:00', 'a') },
      { 'pedido/almacen': version('11:00', 'b') },
    ],
    [
      { 'materialidad/recomendada': version('12:00', 'a') },
      { 'pedido/liga': version('11:00', 'b') },
    ],
    // Las dos saben lo último, y la de Luis no pudo comprobar quién decidió la de antes.
    [{ ...revision, 'materialidad/decidida': version('10:00', 'a') }, revision],
  ])
    assert.equal(laPrimera({ ana: deAna!, luis: deLuis! }), 'ana');
});

const PIDE_UN_CAMBIO = `
import re, sys
from pathlib import Path
from distancia.decisiones.hacer import HACER
from expediente import alta, avance, pendientes
from papeles.revision.aprobados import lo_entregado
trabajo = Path(sys.argv[1])
ejercicio = max(alta.leer(trabajo)["ejercicios"])
papel = next(uno for uno in avance.leer(trabajo, ejercicio)["papeles"] if uno["estado"] == "listo")
entregado = {Path(ruta).name: huella for ruta, huella in lo_entregado(trabajo, papel["corrida"]).items()}
hecho = HACER["cambio_papel"](trabajo, {
    "id": "d1", "quien": "Julián Ortega", "como": "socio", "ejercicio": ejercicio, "nota": "Separa los dólares.",
    "objeto": {"rubro": papel["rubro"], "papel": papel["nombre"]}, "vio": {"corrida": papel["corrida"], "entregado": entregado},
})
print(re.search(r"P\\d+", hecho["texto"])[0])
pendientes.nuevo(trabajo, ejercicio, {
    "titulo": "“Arqueo”: ¿se usa la corregida?", "pregunta": "¿Se usa la corregida?", "recomendacion": "Usar la corregida.",
    "observado": "Alguien la había cambiado.", "rubro": papel["rubro"], "plantillas": [{"ruta": "Arqueo.xlsx"}],
    "fundamento": {"cita": "Plantillas del despacho", "leido": "plantillas.json", "por_que": "Los nuevos salen con ella."},
})
pendientes.nuevo(trabajo, ejercicio, {
    "titulo": "Un proveedor está en la lista del 69-B", "pregunta": "¿Qué sigue?", "recomendacion": "Platicarlo con la dirección.",
    "observado": "Está como definitivo.", "resuelve": "socio", "fundamento": {"cita": "NIA 250", "por_que": "Puede ser un incumplimiento."},
})`;

test('el resumen, el panel de la auditoría y el de su copia dicen lo mismo', async () => {
  const casa = carpetaPasajera();
  const { trabajo } = programa('auditoria_ejemplo.py', ['crear', '--base', casa, '--json']).dicho;
  // Lo que el socio pide desde su copia se lo contesta el encargado.
  const { salida: pedido } = python(['-c', PIDE_UN_CAMBIO, trabajo]);
  const salida = join(casa, 'vistas');
  const args = ['ejemplo', '--json', '--salida', salida, '--trabajo', trabajo];
  const [una] = programa('vista.py', args).dicho.vistas;
  const { avance: cuenta, te_espera } = una.resumen;
  const { contestar, contestar_ahi, contestar_en_equipo, por_instruir, les_falta } = te_espera;

  const control = (nombre: string) =>
    JSON.parse(readFileSync(join(trabajo, '_control', nombre), 'utf8'));
  const avance = delEjercicio(control('avance.json'), una.ejercicio)!;
  const { total, listos, curso, porCalificar, porCorregir, enFila, esperan, porHacer } = contar(
    avance.papeles.map(papel => comoVa(papel, leerVisitas(avance.visitas), false)),
  );
  const { papeles, terminados, en_curso, por_calificar, por_corregir, en_fila, por_hacer } = cuenta;
  assert.deepEqual(
    [
      papeles,
      terminados,
      en_curso,
      por_calificar,
      por_corregir,
      en_fila,
      cuenta.esperan,
      por_hacer,
    ],
    [total, listos, curso, porCalificar, porCorregir, enFila, esperan, porHacer],
  );

  // Si otra compu hizo los mismos papeles, entre las dos son los que hay.
  const junto = resumenJunto(cadaPapelUnaVez([una, { ...una, compu: 'otra' }]));
  const suyo = { ...junto.te_espera, ...junto.avance };
  for (const [cual, cuantos] of Object.entries({ ...cuenta, por_instruir, les_falta }))
    assert.equal(suyo[cual as keyof typeof suyo], cuantos, cual);

  const leer = claveDeLosPendientes(
    async () => avance,
    async () => una.ejercicio,
  );
  const abiertas = (await leer(nuevaVuelta(trabajo, puerta)))!.abiertas;
  // Los que le tocan al encargado.
  const pendientes = abiertas.filter(({ delSocio }) => !delSocio);
  assert.equal(te_espera.de_plantilla, pendientes.filter(p => p.deUnaPlantilla).length);
  const preguntas = crudas(control('preguntas.json')).map(tarjetaDe);
  const filas = teEspera({ papeles: avance.papeles, preguntas, pendientes });
  const cuantas = (clave: string) => filas.find(fila => fila.clave === clave)?.n ?? 0;
  assert.deepEqual(
    [
      te_espera.pendientes,
      contestar + contestar_ahi,
      cuenta.por_aprobar,
      por_corregir,
      por_calificar,
    ],
    ['pendientes', 'contestar', 'revisar', 'corregir', 'calificar'].map(cuantas),
  );
  assert.equal(contestar + contestar_ahi, preguntas.filter(porContestar).length);

  const correr = (nombre: string, accion: string) =>
    programa(nombre, [accion, '--json'], { cwd: trabajo }).dicho;
  const { esperaSocio } = loQueChoco(correr('correcciones.py', 'socio'));
  const conPrueba = esperaSocio.filter(({ esperaPrueba }) => esperaPrueba).length;
  assert.deepEqual(
    [te_espera.autorizar, te_espera.prueba],
    [esperaSocio.length - conPrueba, conPrueba],
  );
  assert.equal(te_espera.avisos, correr('calendario.py', 'visor').avisos.length);

  // Lo que se ve al abrirla es lo mismo que allá.
  const copia = await leerCopia(una.carpeta, (await leerEncabezado(una.carpeta))!);
  assert.deepEqual(contar(copia.avance!.papeles), contar(avance.papeles));
  assert.deepEqual(
    copia.pendientes!.abiertas.map(({ id, detiene, espera }) => [id, detiene, espera]),
    abiertas.map(({ id, detiene, espera }) => [id, detiene, espera]),
  );
  assert.equal(copia.correcciones.esperaSocio.length, esperaSocio.length);
  // Las que sólo se contestan en su chat ahí no salen.
  const abierta = { de: { compu: 'a' }, hora: null, preguntas: copia.preguntas };
  const [suCompu] = esperaDeOtras([], abierta, una.ejercicio, []).compus;
  assert.equal(contestar, suCompu!.preguntas!.length);
  const decide = (papel: 'socio' | 'encargado') =>
    porDecidir(copia.pendientes, { decide: true, papel }, false).map(({ id }) => id);
  const conAsi = decide('socio').length;
  assert.ok(conAsi > 0 && conAsi < abiertas.length);
  assert.deepEqual(
    [decide('socio'), decide('encargado')].map(suyos => suyos.includes(pedido.trim())),
    [false, true],
  );
  assert.equal(te_espera.para_decidir - te_espera.para_decidir_de_todas, conAsi);
  // A otro socio no le espera el que sólo decide quien la firma.
  const deOtroSocio = porDecidir(copia.pendientes, { decide: true, papel: 'socio' }, true);
  assert.deepEqual([te_espera.asi_del_socio, conAsi - deOtroSocio.length], [1, 1]);
  // Quien la firma también decide los suyos que no traen qué hacer.
  const conQue = porDecidir(copia.pendientes, { decide: true, papel: 'socio' }, false);
  const como = { papel: 'socio', laFirmo: true } as const;
  const porSuCuenta = porPlaticar(copia.pendientes!.abiertas, conQue, como);
  assert.ok(porSuCuenta.length > 0);
  assert.equal(te_espera.por_platicar, porSuCuenta.filter(({ apartado }) => !apartado).length);
  const delSocio = abiertas.filter(p => p.delSocio && esperaRespuesta(p));
  assert.equal(te_espera.del_socio, delSocio.length);

  // Ya cerrada, en la lista del despacho no espera nada de lo que no se acabó.
  const cerrada = python([
    '-c',
    `
import json, sys
from pathlib import Path
from distancia.copias.contenido import _con_lo_entregado, _los_que_se_cuentan
from distancia.copias.resumen import resumir
from expediente import alta, avance
trabajo, ano = Path(sys.argv[1]), sys.argv[2]
def con(legajo):
    del_ano = {**avance.leer(trabajo, ano), "legajo": {"cerrado": "2027-05-20T18:00:00Z", **legajo}}
    # Los terminados esperaban un dato para completarse.
    papeles = [{**uno, "estado": "espera"} if uno["estado"] == "listo" else uno for uno in del_ano["papeles"]]
    del_ano = _con_lo_entregado(trabajo, {**del_ano, "papeles": papeles})
    return resumir(trabajo, ano, alta.leer(trabajo), _los_que_se_cuentan(trabajo, ano, del_ano))
print(json.dumps([con({}), con({"cambios": [{"id": "X1", "estado": "abierto"}]})]))`,
    trabajo,
    una.ejercicio,
  ]);
  const [resumen, conCambio] = JSON.parse(cerrada.salida);
  assert.deepEqual(
    [resumen.legajo, resumen.avance.por_aprobar, resumen.te_espera],
    ['cerrado', 0, { contestar, contestar_ahi, contestar_en_equipo }],
  );
  assert.deepEqual([resumen.cambio_abierto, conCambio.cambio_abierto], [undefined, true]);
  // No es que no se hicieran.
  assert.equal(resumen.avance.por_corregir, por_corregir! + cuenta.por_aprobar!);
  assert.equal(conCambio.avance.por_corregir, por_corregir);
  // Lo que se decide con el cambio también sale en la semana de quien lo decide.
  assert.deepEqual([resumen.semana.cerrado, conCambio.semana.cerrado], [true, false]);
  // Y no lo que el cliente ya no va a entregar.
  assert.doesNotMatch(JSON.stringify(conCambio.semana.vence), /cliente/);
});
