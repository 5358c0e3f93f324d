import assert from 'node:assert/strict';
import { test } from 'node:test';
import { python } from '../de-prueba.ts';
import { auditoriaPorFirmar, conAjustes, conLoDeOtra, conMaterialidad } from './de-prueba.ts';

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

test('lo que se insistió en otra compu lo saben quien firma y quien revisa la calidad', () => {
  const [aqui, alla] = dos();
  const espera = { estado: 'espera_socio', insiste: true, resuelve: { quien: 'encargado' } };
  const una = { id: 'C1', ejercicio: '2026', que: 'Quita el ajuste', de: 'Raúl', ...espera };
  alla.dejar('correcciones', { version: 1, correcciones: [una] });
  const punto = 'next(p for p in dichos["calidad"].datos["puntos"] if p["clave"] == "discutido")';
  const [mas, visto] = conLoDeOtra(aqui.cwd, alla.cwd, `[antes["mas"], ${punto}]`);
  assert.match(visto.texto, /^Una vez se insistió .* Una fue en la compu de Eva\./);
  assert.match(mas.join(), /en la compu de Eva, una corrección espera que la decida el encargado/);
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
  assert.match(dice().impide.join(), /se están corrigiendo.*\$350,000\.00 de más/);
});

test('un cambio del legajo no se termina mientras en otra compu falta aprobar lo que se cambió', () => {
  const { cwd } = auditoriaPorFirmar([{ nombre: 'Bancos', estado: 'pendiente' }]);
  const guion = `
from pathlib import Path
from equipo.entre_compus import papeles
papeles.las_demas = lambda *_: [{"papeles": [{"rubro": "100", "nombre": "Bancos", "estado": "listo", "desde": "2027-06-03"}]}]
from firma.legajo import cerrado
cerrado.abierto = lambda _: {"id": "X1", "fecha": "2027-06-02"}
cerrado.terminar(Path("."), "2026", "X1", "Ana")`;
  assert.match(python(['-c', guion], { cwd }).salida, /no se aprueba lo que se cambió: “Bancos”/);
});
