/*
 * Ties an expert's work to the papers that use it, and checks what that does to an audit about to
 * be signed. A single test keeps one audit folder from start to end: it adds the expert with
 * `experto.py`, runs inline Python against the same folder, and reads the result through the
 * calendar and `expertoParaVer`. The steps can't be reordered, because the uses and the approval
 * that one writes are what the following ones read.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { expertoParaVer } from '../../app/firma/experto/comun/ver.ts';
import { python } from '../de-prueba.ts';
import { auditoriaPorFirmar } from './de-prueba.ts';

const CALCULO = { rubro: '2400', nombre: 'Cálculos actuariales' };
const DIFERIDOS = { rubro: '2600', nombre: 'PTU diferida' };
const ACTUARIO = 'El experto del despacho: actuario';

test('lo que entrega un experto no es evidencia hasta que alguien aprueba su papel', () => {
  const { aprobado, calendario, correr, cwd, dejar, leer } = auditoriaPorFirmar([
    { ...CALCULO, estado: 'pendiente' },
    { ...DIFERIDOS, estado: 'pendiente' },
  ]);
  assert.equal(calendario().experto, undefined);
  // `mas` is spread last, so a call can add a field such as `solo` or replace one of the defaults.
  const agregar = (usa: object, razon = 'Pesan mucho.', mas = {}) =>
    correr('experto.py', ['agregar', '--desde', '-'], {
      campo: 'actuario',
      usa,
      razon,
      quien: 'Ana Solís',
      ...mas,
    });
  // The name has to match as well as the number: 2400 is in scope, but not under this name.
  assert.match(agregar({ ...CALCULO, nombre: 'Otro' }).falla!, /no está el papel “Otro”/);
  assert.equal(agregar(CALCULO).falla, null);
  // Que otro papel también lo use no se lo quita al primero.
  agregar(DIFERIDOS, 'Son un riesgo.');
  const { papeles } = leer('avance').ejercicios[2026];
  // Two papers at the start plus one for the expert make 3, so the second `agregar` reused that
  // paper. Its note still tells the first request.
  assert.equal(papeles.length, 3);
  assert.match(
    papeles[2].nota,
    /^Lo pidió el plan: .*“Cálculos actuariales” \(NIA 620, párrafo 7\)\. Pesan mucho\. Lo agregó Ana Solís\.$/,
  );

  const guion = `import sys
from papeles.hechura.encargo import escribir
print(escribir({"trabajo": ".", "ejercicio": "2026", "id": "x", "rubro": "2400", "papel": sys.argv[1]}))`;
  const { salida } = python(['-c', guion, CALCULO.nombre], { cwd });
  assert.match(salida, /Va junto con: “El experto del despacho: actuario”, que nadie ha aprobado/);

  // Reads the calendar afresh, and also checks that the expert's paper is listed in `mas` and not
  // in `impide`.
  const uno = () => {
    const { experto, antes_de_firmar } = calendario();
    const [suyo] = expertoParaVer(experto)!.papeles;
    assert.ok(antes_de_firmar.mas.includes(suyo!.socio));
    assert.doesNotMatch(antes_de_firmar.impide.join(), /experto/);
    return suyo!;
  };
  const deDos = uno();
  assert.equal(deDos.usa, 'Lo usa: “Cálculos actuariales” (2400); también “PTU diferida” (2600).');
  assert.match(deDos.texto, /\(2400\) y “PTU diferida” \(2600\) no toman su trabajo/);
  assert.match(deDos.socio!, /para “Cálculos actuariales” y “PTU diferida”: falta/);
  agregar(CALCULO, 'El otro no lo usa.', { solo: true });
  const { chip, usa, texto } = uno();
  assert.deepEqual([chip, usa], ['Por hacer', 'Lo usa: “Cálculos actuariales” (2400).']);
  assert.match(texto, /no toma su trabajo como evidencia \(NIA 620/);

  // Lo que se escoge después vale, aunque el reloj de otra compu vaya adelante.
  const despues = `
from pathlib import Path
from expediente import experto
alla = [{"expertos": [{"papel": "${ACTUARIO}", "usa": {"rubro": "2600", "nombre": "x"}, "cuando": "2099-01-01T00:00:00.000Z"}]}]
dado = {"campo": "actuario", "razon": "Sólo ése.", "usa": {"rubro": "2400", "nombre": "${CALCULO.nombre}"}, "solo": True}
experto.agregar(Path("."), "2026", dado, alla)
print([uno["usa"]["nombre"] for uno in experto.de_todas(Path("."), "2026", alla)])`;
  // The other computer's use of 2600 is stamped 2099, later than the new one, so going by date
  // alone would leave it standing. With `solo` the list must come down to 2400.
  assert.equal(python(['-c', despues], { cwd }).salida.trim(), `['${CALCULO.nombre}']`);

  // En otra compu de la auditoría, que sólo tiene el alcance, también se sabe quién lo usa.
  const enOtra = `
import sys
from datetime import date
from pathlib import Path
from equipo.entre_compus import papeles
from expediente import experto
from firma.caso import Caso
from firma.experto import ver
suyos = experto.usos(Path("."), "2026")
experto.usos = lambda *_: []
papeles.las_demas = lambda *_: [{"expertos": suyos}, {}]
print(ver(Caso(Path("."), "2026", date.today())).datos["papeles"][0]["usa"]["nombre"])`;
  // The real uses are saved before `usos` is emptied, so the name can come only from `las_demas`.
  // The bare `{}` is a computer with nothing noted about experts.
  assert.equal(python(['-c', enOtra], { cwd }).salida.trim(), CALCULO.nombre);

  // Y ahí, quien hace el papel del rubro sabe del experto, y que allá ya se lo aprobaron.
  const encargoEnOtra = `
from pathlib import Path
from equipo.entre_compus import papeles
from expediente import experto
suyos = experto.usos(Path("."), "2026")
experto.usos = lambda *_: []
papeles.las_demas = lambda *_: [{"expertos": suyos, "papeles": [{"rubro": "GENERALES", "nombre": "${ACTUARIO}", "estado": "revisado"}]}]
${guion}`;
  // The line break right after the name is the check: the tail “que nadie ha aprobado” seen
  // earlier must be gone.
  assert.match(
    python(['-c', encargoEnOtra, CALCULO.nombre], { cwd }).salida,
    /Va junto con: “El experto del despacho: actuario”\n/,
  );

  // Queda sólo el del experto: el que lo usaba salió del alcance.
  aprobado({ nombre: ACTUARIO, corrida: 'c1', estado: 'revisado' });
  assert.match(uno().usa, /falta ligarlo/);
  assert.match(uno().texto, /^Lo aprobó Ana Solís;/);

  const avance = leer('avance');
  avance.ejercicios[2026].legajo = { cerrado: 'x' };
  dejar('avance', avance);
  assert.ok(agregar(CALCULO).falla);
});
