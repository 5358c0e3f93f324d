import assert from 'node:assert/strict';
import { mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { BASE } from '../../../app/calidad/despacho/comun/base.ts';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { programa, python } from '../../de-prueba.ts';
import { auditoriaPorFirmar } from '../../firma/de-prueba.ts';

const inspeccionar = (trabajo: string, ...mas: string[]) =>
  programa('calidad_despacho.py', ['inspeccion', `--trabajo=${trabajo}`, '--json', ...mas]);

const FECHAR = `
import sys
from pathlib import Path
from expediente import avance, legajo
casa = Path(sys.argv[1])
with avance.cambiar(casa, "2026") as del_ano:
    legajo.anotar(casa, "2026", del_ano, "fechar", "Laura", {"fechado": {"fecha": "2027-03-28", "quien": "Laura"}})`;

/** Lo que llevaría su copia. */
const COPIAR = `
import json, sys
from pathlib import Path
from cimientos.nube.cual import Cual
from distancia.copias.contenido import armar
print(json.dumps({una.ruta: una.dicho.decode() for una in armar(Path(sys.argv[1]), "llave", Cual("e" * 32, "2026")) if una.ruta.endswith(".json")}))`;

test('el legajo contesta cada pregunta de la lista, igual en su carpeta que en su copia, y nada se le escribe', () => {
  const { trabajo } = programa('auditoria_ejemplo.py', [
    'crear',
    '--base',
    carpetaPasajera(),
    '--json',
  ]).dicho;
  assert.equal(python(['-c', FECHAR, trabajo]).salida, '');
  const control = join(trabajo, '_control');
  const comoEsta = () =>
    readdirSync(control, { recursive: true, encoding: 'utf8' })
      .sort()
      .map(uno => [uno, statSync(join(control, uno)).mtimeMs]);
  const antes = comoEsta();
  const { puntos } = inspeccionar(trabajo).dicho;
  assert.deepEqual(comoEsta(), antes);

  const preguntas = BASE.inspeccion.preguntas.map(({ id }) => id);
  assert.deepEqual(Object.keys(puntos), preguntas);
  const sugeridas = preguntas.map(id => puntos[id].sugerencia);
  assert.deepEqual(sugeridas, [
    'cumple',
    'hallazgo',
    'hallazgo',
    'hallazgo',
    'hallazgo',
    'no_aplica',
    'hallazgo',
    undefined,
    undefined,
    undefined,
  ]);

  const copia = carpetaPasajera();
  const dejar = (ruta: string, dicho: string) => {
    mkdirSync(dirname(join(copia, ruta)), { recursive: true });
    writeFileSync(join(copia, ruta), dicho);
  };
  const { salida } = python(['-c', COPIAR, trabajo]);
  for (const [ruta, dicho] of Object.entries(JSON.parse(salida.trim().split('\n').at(-1)!)))
    dejar(ruta, String(dicho));
  dejar('VISTA.json', JSON.stringify({ solo_ver: true, ejercicio: '2026' }));
  assert.deepEqual(inspeccionar(copia).dicho.puntos, puntos);
  assert.match(inspeccionar(copia, '--ejercicio=2025').falla!, /es de 2026, no de 2025/);
  assert.match(inspeccionar(carpetaPasajera()).falla!, /no es de una auditoría/);

  // La regla que el despacho prende ya fechado su informe no se le pidió.
  for (const [desde, sePidio] of [
    ['2026-08-20', true],
    ['2027-08-20', false],
  ]) {
    writeFileSync(
      join(control, 'politicas.json'),
      JSON.stringify({ aprobar_planeacion: true, desde }),
    );
    const { dato } = inspeccionar(trabajo).dicho.puntos.planeacion;
    assert.equal(dato.includes('aprobara la planeación'), sePidio);
  }
});

test('no la inspecciona quien la firmó, estuvo en su equipo o hizo su revisión de calidad', () => {
  const { trabajo } = programa('calidad_despacho.py', [
    'ejemplo',
    '--salida',
    join(carpetaPasajera(), 'copia'),
  ]).dicho;
  const porQue = (nombre: string, id = '') =>
    inspeccionar(trabajo, `--inspector=${nombre}`, `--inspector-id=${id}`).dicho.objetividad;
  assert.deepEqual(porQue('Laura Medina', 'titular'), { puede: true, por_que: [] });
  for (const [nombre, id, razon] of [
    ['Con otro nombre', 'p2', 'la firmó'],
    ['luis mora', '', 'estuvo en su equipo'],
    ['Elena Duarte', '', 'hizo su revisión de calidad'],
  ] as const)
    assert.deepEqual(porQue(nombre, id), { puede: false, por_que: [razon] });

  const { puntos } = inspeccionar(trabajo).dicho;
  assert.equal(puntos.cierre.sugerencia, 'cumple');
  assert.match(puntos.evidencia.dato, /Inventario lento/);
  assert.match(puntos.aprobaciones.dato, /Después de la fecha del informe.+Toma física/);
});

test('la calidad se lee igual que antes de firmar: si no, parecería que algo cambió después de su revisión', () => {
  const { aprobado, correr, cwd } = auditoriaPorFirmar();
  aprobado({ nombre: 'Estimaciones contables', estado: 'listo', corrida: 'c1' });
  const hallada = { nombre: 'Incobrables', utilidad: 200_000 };
  assert.equal(correr('estimaciones.py', ['anotar', '--desde', '-'], [hallada]).falla, null);
  const leer = `
import json
from datetime import date
from pathlib import Path
from calidad.inspeccion.legajo import leer
from firma.visor import lo_que_dice
de = Path("."), "2026", date(2027, 2, 20)
print(json.dumps([uno["puntos"] for uno in (lo_que_dice(*de, "calidad").datos, leer(*de).calidad)]))`;
  const { salida } = python(['-c', leer], { cwd });
  const [antesDeFirmar, alInspeccionar] = JSON.parse(salida.trim().split('\n').at(-1)!);
  assert.match(JSON.stringify(antesDeFirmar), /1 tiene una incorrección que sube la utilidad/);
  assert.deepEqual(alInspeccionar, antesDeFirmar);
});

type Dicho = Record<string, Record<string, { papeles: object[] }>>;

test('de una auditoría que llevaron dos compus cuenta lo que hizo cada una', () => {
  const copias = carpetaPasajera();
  const dejar = (compu: string, hora: string, suyos: (n: number) => boolean) => {
    const copia = join(copias, compu);
    programa('calidad_despacho.py', ['ejemplo', '--salida', copia]);
    const cambiar = (archivo: string, como: (dicho: Dicho) => object) => {
      const dicho = JSON.parse(readFileSync(join(copia, archivo), 'utf8'));
      writeFileSync(join(copia, archivo), JSON.stringify(como(dicho)));
    };
    cambiar('VISTA.json', dicho => ({ ...dicho, hora, huellas: { empresa: 'norte', compu } }));
    cambiar('_control/avance.json', ({ ejercicios }) => {
      for (const delAno of Object.values(ejercicios!))
        delAno.papeles = delAno.papeles.map((papel, n) =>
          suyos(n) ? papel : { ...papel, estado: 'espera', aprobacion: null, de_otra: 'Luis Mora' },
        );
      return { ejercicios };
    });
    // La que lleva días apagada no sabe que ya se cerró.
    if (hora < '2027-04') {
      const suya = { id: 'C1', estado: 'espera_socio' };
      const deOtro = { ...suya, id: 'C2', resuelve: { quien: 'encargado' } };
      const correcciones = join(copia, '_control/correcciones.json');
      writeFileSync(correcciones, JSON.stringify({ correcciones: [suya, deOtro] }));
      const legajo = { cerrado: null };
      cambiar('calculado/calendario.json', dicho => ({ ...dicho, legajo }));
    }
    return copia;
  };
  const vieja = dejar('a', '2027-03-20T18:00:00Z', n => n < 3);
  const nueva = dejar('b', '2027-06-01T18:00:00Z', n => n >= 3);
  // El primero también se hizo ahí, después, y el equipo se quedó con el que ya estaba aprobado.
  const archivo = join(nueva, '_control/avance.json');
  const { ejercicios } = JSON.parse(readFileSync(archivo, 'utf8'));
  const otraVez = { estado: 'listo', desde: '2027-03-25T18:00:00Z', de_otra: null };
  for (const { papeles } of Object.values<{ papeles: object[] }>(ejercicios))
    Object.assign(papeles[0]!, otraVez);
  writeFileSync(archivo, JSON.stringify({ ejercicios }));
  for (const copia of [vieja, nueva]) {
    const { cierre, aprobaciones, pendientes } = inspeccionar(copia).dicho.puntos;
    assert.equal(cierre.sugerencia, 'cumple');
    assert.match(
      pendientes.dato,
      /El socio no decidió una corrección\. El encargado no decidió una/,
    );
    assert.equal(
      aprobaciones.dato,
      'Después de la fecha del informe se aprobó “Toma física de inventarios”.',
    );
  }
  // La compu se cambió por otra: lo que en la de antes esperaba ya se decidió en la nueva.
  for (const delAno of Object.values<object>(ejercicios))
    Object.assign(delAno, { ya_cuenta: ['a'] });
  writeFileSync(archivo, JSON.stringify({ ejercicios }));
  assert.doesNotMatch(inspeccionar(vieja).dicho.puntos.pendientes.dato, /no decidió/);
});

test('lo que se hizo tarde se dice de uno o de varios', () => {
  const tarde = `
import json, sys
from calidad.inspeccion.contestar import PUNTOS
from calidad.inspeccion.legajo import Legajo
quienes = json.loads(sys.argv[1])
gente = [{"nombre": uno, "confirmo": "2027-04-02"} for uno in quienes]
papeles = [{"nombre": uno, "estado": "revisado", "aprobacion": {"fecha": "2027-04-02"}} for uno in quienes]
uno = Legajo(papeles, {}, [], {"informe_fechado": "2027-03-28"}, {"equipo": {"personas": gente}}, [], {})
print(json.dumps([PUNTOS[cual](uno).dato for cual in ("independencia", "aprobaciones")]))`;
  const casos: [string[], string[]][] = [
    [['Ana'], ['Ana la confirmó', 'se aprobó “Ana”']],
    [
      ['Ana', 'Irene'],
      ['Ana e Irene la confirmaron', 'se aprobaron “Ana” e “Irene”'],
    ],
  ];
  for (const [quienes, [independencia, aprobaciones]] of casos)
    assert.deepEqual(JSON.parse(python(['-c', tarde, JSON.stringify(quienes)]).salida), [
      `${independencia} después de la fecha del informe.`,
      `Después de la fecha del informe ${aprobaciones}.`,
    ]);
});
