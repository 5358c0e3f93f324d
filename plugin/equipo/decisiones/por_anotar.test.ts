// Lo que el asistente pidió anotar y decide alguien que está en otra compu.
import assert from 'node:assert/strict';
import { mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { abrir } from '../../asistente/servidores/de-prueba.ts';
import { pythonAparte } from '../../de-prueba.ts';
import { type Dicho, llevar, unDespacho, visto } from '../de-prueba.ts';

const { casa, compu } = unDespacho();

test('lo que pidió anotar el asistente del auxiliar lo decide la encargada desde su compu, y sólo vale lo que ella leyó', async () => {
  const [ana, luis] = [compu('pasa', 'nube-encargada.json'), compu('pasa', 'nube-auxiliar.json')];
  const [borradores, ajena] = [join(casa, 'borradores'), join(casa, 'ajena')];
  for (const una of [borradores, ajena]) mkdirSync(una);
  const { anotar } = abrir({ trabajo: luis.trabajo, borradores, ajena }, luis.entorno);
  const tarjeta = () => luis.leer('preguntas.json').preguntas[0];
  await ana.vuelta();
  llevar(ana, luis);
  assert.match(await anotar('calendario anotar', { cual: 'carta', fecha: '2026-05-03' }), /Q1/);

  const asi = ['contestar', '--id=Q1', '--eleccion=asi', '--quien=Luis'];
  await assert.rejects(luis.correr(asi, undefined, 'preguntas.py'), /pásasela/);
  const [{ compu: a }] = (await luis.vuelta()).espera.gente;
  await luis.correr(['pasar', '--id=Q1', `--a=${a}`, '--json']);
  const leeAna = async (): Promise<Dicho> => {
    await luis.vuelta();
    llevar(luis, ana);
    const [suya] = (await ana.vuelta()).espera.compus;
    const [leida] = suya.preguntas;
    assert.deepEqual(
      [leida.para_mi, leida.se_anota, leida.titulo, leida.recomendacion],
      [true, true, tarjeta().titulo, tarjeta().recomendacion],
    );
    return { compu: suya.compu, ...visto(leida), eleccion: 'asi' };
  };
  const contestaAna = async (leida: Dicho): Promise<Dicho> => {
    await ana.responder(leida);
    llevar(ana, luis);
    return (await luis.vuelta()).aplicadas[0];
  };

  // Mientras ella la lee, su asistente sigue y le agrega algo.
  const antes = await leeAna();
  assert.match(await anotar('calendario anotar', { cual: 'asamblea', fecha: '2027-04-28' }), /Q1/);
  assert.match((await contestaAna(antes)).razon, /^Cambió/);
  assert.equal(tarjeta().estado, 'abierta');
  const fechas = () => luis.leer('avance.json').ejercicios[2026].fechas;
  assert.throws(fechas, /ENOENT/);

  const { estado, por_decir } = await contestaAna(await leeAna());
  assert.equal(estado, 'aplicada');
  assert.match(por_decir.mensaje, /Ana Solís contestó.*Ya quedó anotado\./s);
  assert.deepEqual(
    Object.entries<Dicho>(fechas()).map(([cual, { fecha, quien }]) => [cual, fecha, quien]),
    [
      ['carta', '2026-05-03', 'Ana Solís'],
      ['asamblea', '2027-04-28', 'Ana Solís'],
    ],
  );
  const sellos = readFileSync(join(luis.trabajo, '_control/sellos.jsonl'), 'utf8');
  assert.match(sellos, /"persona": "p2".*"responder".*3 de mayo de 2026.*28 de abril de 2027/);
});

test('lo que el asistente agrega a la tarjeta mientras se anota lo demás no se da por anotado', async () => {
  const ana = compu('agrega', 'nube-encargada.json');
  const guion = `
from pathlib import Path
from expediente import Falla, por_confirmar
from expediente.contestar import contestar
from expediente.leido import de_la_pregunta
trabajo, correr = Path.cwd(), por_confirmar._correr
def dejar(cual):
    args = ["anotar", f"--cual={cual}", "--fecha=2026-05-03"]
    por_confirmar.dejar(trabajo, "2026", "fechar_y_cerrar", por_confirmar.PorAnotar("Fechas", cual, "calendario", args, "", [{"cual": cual}]))
def y_agrega(*pedido):
    contesto = correr(*pedido)
    por_confirmar._correr = correr
    dejar("asamblea")
    return contesto
por_confirmar._correr = y_agrega
dejar("carta")
for leyo in ("la huella de lo que decía antes", None, None):
    leyo = leyo or de_la_pregunta(por_confirmar.PREGUNTAS.todas(trabajo)[0])
    try:
        print(contestar(trabajo, "Q1", "asi", "Ana", "", le_toca=lambda _: True, leyo=leyo)["ok"])
    except Falla as falla:
        print(falla.por, [una.get("ya") for una in por_confirmar.PREGUNTAS.todas(trabajo)[0]["anota"]["cosas"]])`;
  const { salida } = await pythonAparte(['-c', guion], ana.opciones);
  assert.deepEqual(salida.trim().split('\n'), ['cambio [None]', "cambio ['Ana', None]", 'True']);
  const { fechas } = ana.leer('avance.json').ejercicios[2026];
  assert.deepEqual(Object.keys(fechas), ['carta', 'asamblea']);
});
