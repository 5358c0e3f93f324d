import assert from 'node:assert/strict';
import { mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import { crearEnEsta } from '../../../cimientos/panel/principal/en_esta.ts';
import type {
  CorrerPrograma,
  OpcionesPrograma,
} from '../../../cimientos/programas/principal/tipos.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import type { LimitsRecord } from '../../../fila/turnos/comun/registros.ts';
import { crearRespuestas, medirRespuestas } from './crear.ts';

function armar() {
  const abierta = carpetaPasajera();
  mkdirSync(join(abierta, '_control'));
  const corridos: [args: readonly string[], opciones?: OpcionesPrograma][] = [];
  let salida = '{"ok": true, "id": "R1"}';
  let codigo = 0;
  const programa: CorrerPrograma = async (_, args, opciones) => {
    corridos.push([args, opciones]);
    return { codigo, salida };
  };
  let pct = 10;
  let hora = Date.now();
  let trabaja = true;
  const limites = () =>
    ({ cuando: hora, semana: { pct, hasta: null }, cinco: null }) as unknown as LimitsRecord;
  let sabidos = limites();
  const medida = medirRespuestas({
    leerLimites: () => sabidos,
    async limitesAhora(edad) {
      if (hora - sabidos.cuando >= edad) sabidos = limites();
      return sabidos;
    },
    trabaja: () => trabaja,
    ahora: () => hora,
  });
  const conocida = (una: unknown): una is Trabajo => una === abierta;
  const enEsta = crearEnEsta({
    conocida,
    programa,
    persona: async () => '',
    quienFirma: async () => ({ error: '' }),
    alCambiar: () => {},
  });
  return {
    abierta: comoTrabajo(abierta),
    corridos,
    medida,
    respuestas: crearRespuestas({ conocida, enEsta, medida }),
    falla(dicho: string) {
      [codigo, salida] = [1, dicho];
    },
    pasa(minutos: number, gasta: number) {
      hora += minutos * 60_000;
      pct += gasta;
    },
    acaba() {
      trabaja = false;
    },
  };
}

test('lo que contestó un cliente nunca se guarda en la auditoría de otro', async () => {
  const { abierta, corridos, falla, respuestas } = armar();
  const pegar = (trabajo: Trabajo, texto = 'Va la balanza', quien = '') =>
    respuestas.respuestasPegar({ trabajo, quien, de: 'cliente', texto });
  assert.match(JSON.stringify(await pegar(comoTrabajo('/otra'))), /ya no está en esta compu/);
  assert.match(JSON.stringify(await pegar(abierta, ' corto ')), /Pega lo que contestaron/);
  assert.equal(corridos.length, 0);

  assert.deepEqual(await pegar(abierta, 'Va la balanza', ' Ana\n  López '), { ok: true, id: 'R1' });
  const [args, opciones] = corridos[0]!;
  assert.deepEqual(
    [args[4], opciones?.entrada, opciones?.cwd],
    ['Ana López', 'Va la balanza', abierta],
  );
  falla('Traceback (most recent call last)\nKeyError: x');
  assert.deepEqual(await pegar(abierta), { error: 'No se pudo guardar; intenta otra vez.' });
});

test('lo que se llevó leerla se mide cuando el asistente acaba', async () => {
  const { abierta, acaba, medida, pasa, respuestas } = armar();
  await respuestas.respuestasLeyendo({ trabajo: abierta });
  pasa(3, 1.5);
  await medida.revisar();
  acaba();
  await medida.revisar();
  const [renglon, ...mas] = readFileSync(join(abierta, '_control/respuestas_gasto.jsonl'), 'utf8')
    .trim()
    .split('\n');
  const { minutos, semana } = JSON.parse(renglon!);
  assert.deepEqual([minutos, semana, mas.length], [3, 1.5, 0]);
});
