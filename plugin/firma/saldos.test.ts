import assert from 'node:assert/strict';
import { test } from 'node:test';
import { python } from '../de-prueba.ts';
import { ENTREGAR } from '../equipo/de-prueba.ts';
import { auditoriaPorFirmar, conLoDeOtra } from './de-prueba.ts';

const PAPEL = { nombre: 'Saldos iniciales', estado: 'listo', corrida: 'c1' };

test('en una primera auditoría no se fecha sin lo que concluyó el papel de los saldos iniciales', () => {
  const suya = auditoriaPorFirmar();
  const dicen = () => {
    const { impide, mas }: Record<string, string[]> = suya.calendario().antes_de_firmar;
    const sobre = (frases: string[]) =>
      frases.filter(una => /saldos iniciales/.test(una)).join('; ');
    return { impide: sobre(impide!), mas: sobre(mas!) };
  };
  const correr = (...args: string[]) => suya.correr('saldos_iniciales.py', args).falla;
  const audito = (...quien: string[]) =>
    assert.equal(correr('anterior', '--audito', ...quien, '--fuente=Su acta', '--quien=Ana'), null);
  const nada = { impide: '', mas: '' };

  assert.deepEqual(dicen(), nada);
  const conCarpetas = (carpetas: object) =>
    suya.dejar('alta', { empresa: 'Muestra', ejercicios: { 2026: { carpetas } } });
  conCarpetas({ cliente: '/c', legajo: '/l' });
  assert.deepEqual(dicen(), nada);
  conCarpetas({ cliente: '/c' });
  assert.match(dicen().impide, /^puede ser la primera auditoría .* no se dio el legajo de 2025\./);
  audito('despacho');
  assert.deepEqual(dicen(), nada);

  audito('otro', '--nombre=Auditores Supuestos, S.C.');
  // Así el asistente no pregunta lo que ya se dijo al darla de alta.
  assert.equal(suya.correr('saldos_iniciales.py', ['ver']).dicho.anterior.audito, 'otro');
  assert.match(
    dicen().impide,
    /^es la primera .*\(2025 lo auditó otro despacho, Auditores Supuestos, S\.C\.\) y falta que entre/,
  );
  assert.match(correr('concluir', '--concluye=bien')!, /no está el papel “Saldos iniciales”/);
  const avance = suya.leer('avance');
  // El de un área también los nombra, y no es del que se concluye.
  const deUnArea = { rubro: '520', nombre: 'Saldos iniciales de inventarios', estado: 'pendiente' };
  avance.ejercicios[2026].papeles = [deUnArea, { rubro: '100', ...PAPEL }];
  suya.dejar('avance', avance);
  assert.match(dicen().impide, /su papel, “Saldos iniciales”, todavía no/);
  // Se aprueba en los papeles: ahí lleva su botón.
  const { impide, donde } = suya.calendario().antes_de_firmar;
  const n = impide.findIndex((una: string) => /todavía no lo aprueba/.test(una));
  assert.deepEqual([/los saldos iniciales/.test(impide[n]), donde[n]], [true, 'papeles']);
  suya.aprobado(PAPEL);
  assert.match(dicen().impide, /^falta anotar lo que concluyó “Saldos iniciales”/);
  assert.ok(suya.calendario().antes_de_firmar.donde.includes('anotar'));
  assert.equal(correr('concluir', '--concluye=bien'), null);
  assert.match(dicen().mas, /2025 lo auditó otro despacho.*no cambian la opinión/);

  audito('nadie');
  assert.equal(correr('concluir', '--concluye=sin_evidencia'), null);
  assert.deepEqual(dicen(), {
    impide: '',
    mas: 'los saldos iniciales (primera auditoría; 2025 no se auditó): sin evidencia suficiente, la opinión va con salvedades; si la ley lo permite, sólo sobre resultados y flujos (NIA 510, párrafo 10 y A8). El informe dirá que las cifras de 2025 no están auditadas (NIA 710, párrafo 14). Su papel lo aprobó Ana Solís',
  });
  // Corregido, vuelve a concluir.
  suya.aprobado({ ...PAPEL, corrida: 'c2' });
  assert.match(dicen().impide, /^falta anotar/);

  audito('nueva');
  assert.deepEqual(dicen(), {
    impide: '',
    mas: 'la empresa empezó en 2026 (Su acta): no trae saldos iniciales (NIA 510, párrafo 4)',
  });
});

test('quien lleva aquí mismo el año pasado ya sabe quién lo auditó', () => {
  const suya = auditoriaPorFirmar();
  const carpetas = { cliente: '/c', equipo: '/e' };
  suya.dejar('alta', {
    empresa: 'Muestra',
    ejercicios: { 2025: { carpetas }, 2026: { carpetas } },
  });
  const dice = () =>
    suya.correr('calendario.py', ['visor', '--ejercicio=2026']).dicho.antes_de_firmar.impide.join();
  assert.match(dice(), /quién auditó 2025/);
  const avance = suya.leer('avance');
  const conEl = (estado: string) => {
    const papeles = [{ rubro: '100', ...PAPEL, estado }];
    avance.ejercicios[2025] = { rubros: [], papeles };
    suya.dejar('avance', avance);
  };
  // Se abrió por error, y se alcanzó a preparar.
  conEl('pendiente');
  assert.match(dice(), /quién auditó 2025/);
  assert.deepEqual(suya.correr('saldos_iniciales.py', ['ver', '--ejercicio=2026']).dicho, {});
  conEl('listo');
  assert.doesNotMatch(dice(), /quién auditó 2025/);
  // Y su asistente no se lo pregunta a nadie.
  const ver = suya.correr('saldos_iniciales.py', ['ver', '--ejercicio=2026']).dicho;
  assert.equal(ver.anterior.audito, 'despacho');
  // Quien se unió este año, tampoco.
  const otra = auditoriaPorFirmar();
  otra.dejar('alta', { empresa: 'Muestra', ejercicios: { 2026: { carpetas } } });
  const impide = (alla: string) => conLoDeOtra(otra.cwd, alla, 'antes["impide"]').join();
  assert.match(impide(otra.cwd), /quién auditó 2025/);
  assert.doesNotMatch(impide(suya.cwd), /quién auditó 2025/);
});

test('lo que se anotó de un papel se anota otra vez si después alguien lo corrige a mano', () => {
  const se = [
    ['Saldos iniciales', 'saldos_iniciales.py', ['concluir', '--concluye=bien'], undefined],
    ['Estimaciones contables', 'estimaciones.py', ['anotar', '--desde=-'], []],
    [
      'Negocio en marcha',
      'marcha.py',
      ['concluir', '--desde=-'],
      { concluye: 'no_adecuada', no_quiso: true },
    ],
  ] as const;
  for (const [nombre, con, args, entrada] of se) {
    const { calendario, correr, cwd } = auditoriaPorFirmar();
    const enPython = (guion: string) =>
      assert.equal(python(['-c', guion.replaceAll('Bancos', nombre), cwd], { cwd }).salida, '');
    const anotar = () => assert.equal(correr(con, [...args], entrada).falla, null);
    const falta = () => {
      const { impide, mas } = calendario().antes_de_firmar;
      return /falta anotar lo que concluyó|todavía no se anota/.test([...impide, ...mas].join());
    };
    enPython(ENTREGAR);
    correr('saldos_iniciales.py', ['anterior', '--audito=nadie', '--fuente=Acta', '--quien=Ana']);
    anotar();
    enPython(`
from openpyxl import load_workbook
libro = load_workbook("entregas/Bancos (AGENTE).xlsx")
libro.active["A2"] = "Conclusión: no hay evidencia suficiente."
libro.save("entregas/Bancos (AGENTE).xlsx")`);
    const { id } = correr('huellas.py', [
      'antes_de_aprobar',
      '--rubro=500',
      `--papel=${nombre}`,
    ]).dicho;
    const { sigue } = correr('huellas.py', ['revisado', `--id=${id}`, '--razon=Así es']).dicho;
    enPython(`
from pathlib import Path
from expediente import avance, sellos
from papeles.revision.aprobados import lo_entregado
with avance.cambiar(Path("."), "2026") as del_ano:
    papel = del_ano["papeles"][0]
    suya = {"rubro": "500", "papel": "Bancos", "corrida": papel["corrida"], "quien": "Ana", "fecha": "2027-02-10T18:00:00.000Z"}
    que = {"ejercicio": "2026", "aprobacion": suya, "nota": "", "entregado": lo_entregado(Path("."), papel["corrida"])}
    sellos.de_otra_compu(Path("."), "aprobar", "Ana", que)
    papel.update(estado="revisado", aprobacion=suya)`);
    assert.equal(falta(), true, nombre);
    assert.ok(sigue.includes(con));
    anotar();
    assert.equal(falta(), false, nombre);
  }
});

test('si su papel lo hizo otra compu, lo que concluyó vale aquí, y sin anotarlo tampoco se fecha', () => {
  const alla = auditoriaPorFirmar();
  const aqui = auditoriaPorFirmar([{ nombre: PAPEL.nombre, estado: 'pendiente' }]);
  const anterior = ['anterior', '--audito=nadie', '--fuente=Su acta', '--quien=Ana'];
  aqui.correr('saldos_iniciales.py', anterior);
  const dice = () => conLoDeOtra(aqui.cwd, alla.cwd, '[antes["impide"], documento["memorandum"]]');
  const falta = /falta anotar, en la compu que lo lleva, lo que concluyó “Saldos iniciales”/;
  alla.aprobado(PAPEL);
  assert.match(dice()[0].join(), falta);
  alla.correr('saldos_iniciales.py', ['concluir', '--concluye=sin_evidencia']);
  const [impide, memorandum] = dice();
  assert.doesNotMatch(impide.join(), /saldos iniciales/);
  assert.match(memorandum, /la opinión va con salvedades/);
  const aMano = { id: 'H1', corrida: 'c1', estado: 'revisado', fecha: '2027-04-01T18:00:00.000Z' };
  alla.dejar('cambios_fuera', { version: 1, cambios: [aMano] });
  assert.match(dice()[0].join(), falta);
  alla.dejar('cambios_fuera', { version: 1, cambios: [] });
  alla.aprobado({ ...PAPEL, corrida: 'c2' });
  assert.match(dice()[0].join(), falta);
});
