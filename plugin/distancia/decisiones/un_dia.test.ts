// Un día del socio con mala conexión y dos compus, mientras el asistente corrige lo que él lee y se cambia la llave.
//
//     SEMILLA=7 npm run prueba -- plugin/distancia/decisiones/un_dia.test.ts       uno que falló, otra vez
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { abrirNube, type NubeAbierta } from '../../../suplentes/nube/servidor.ts';
import { azarDe } from '../../../suplentes/sincronizador/sincronizador.ts';
import { programaAparte } from '../../de-prueba.ts';
import type { Dicho } from '../../equipo/de-prueba.ts';
import { aDistancia, conAsuntos, RECOMIENDA } from './de-prueba.ts';

const casa = carpetaPasajera();
const { laQueLlevaLuis, quienMira } = aDistancia(casa);
let nube: NubeAbierta;
before(async () => {
  nube = await abrirNube(join(casa, 'nube'));
  nube.datos.despacho.copia = true;
});
after(() => nube.cerrar());

const RATOS = 36;
const NO_QUEDO = ['retirada', 'no_aplicada', 'vencida', 'cancelada', 'no_salio'];

test('cada decisión del socio se aplica una vez, a lo que él leyó, o él sabe que no', async () => {
  const semilla = Number(process.env.SEMILLA) || 7;
  const azar = azarDe(semilla);
  const uno = <T>(de: readonly T[]): T => de[Math.floor(azar() * de.length)]!;
  const luis = await laQueLlevaLuis(`dia ${semilla}`);
  conAsuntos(luis);
  /** Lo que dice hoy cada pendiente, en la compu que lleva la auditoría. */
  const dice = new Map(['P1', 'P2', 'P3', 'P4', 'P5', 'P6'].map(id => [id, `Al empezar, ${id}`]));
  const escribir = () => {
    const dicho = luis.leer('pendientes.json');
    const [base] = dicho.pendientes;
    const suyos = new Map(dicho.pendientes.map((p: Dicho) => [p.id, p]));
    dicho.pendientes = [...dice].map(([id, observado]) => ({
      ...((suyos.get(id) as object) ?? base),
      id,
      observado,
    }));
    luis.escribir('pendientes.json', dicho);
  };
  escribir();
  const compus = [
    await quienMira(luis, 'nube-socio.json'),
    await quienMira(luis, 'nube-socio.json', { compu: 'la-de-su-casa' }),
  ];
  const conMalaRed = async <T>(hacer: () => Promise<T>): Promise<T> => {
    nube.falla = uno(['bien', 'bien', 'sin-nube', 'cortada'] as const);
    const hecho = await hacer();
    nube.falla = 'bien';
    return hecho;
  };
  const decididas = new Map<string, { pendiente: string; leyo: string; en: number }>();
  const aplicadas = (): string[] => {
    const archivo = join(luis.trabajo, '_control/respuestas_pendientes.jsonl');
    try {
      const renglones = readFileSync(archivo, 'utf8').trim().split('\n');
      return renglones.map(renglon => JSON.parse(renglon).vez);
    } catch {
      return [];
    }
  };
  const aplicar = async () => {
    const antes = aplicadas();
    await luis.aplicar();
    for (const id of aplicadas().slice(antes.length)) {
      const { leyo, pendiente } = decididas.get(id)!;
      assert.equal(dice.get(pendiente), leyo, 'se aplicó a otra cosa');
    }
  };
  const pasos = {
    async decide() {
      const en = uno([0, 1]);
      const { carpeta, decidir } = compus[en]!;
      const copia = JSON.parse(readFileSync(join(carpeta, '_control/pendientes.json'), 'utf8'));
      const { id: pendiente, leido, observado: leyo } = uno<Dicho>(copia.pendientes);
      const vio = { recomendacion: RECOMIENDA, leido };
      const dicha = { tipo: 'asi_pendiente', objeto: { pendiente }, vio };
      const { id } = await conMalaRed(() => decidir(dicha));
      if (id) decididas.set(id, { pendiente, leyo, en });
    },
    async retira() {
      const [id, una] = uno([...decididas, ['', null] as const]);
      if (!una) return;
      const args = ['retirar', '--id', id, '--razon', 'Falta un dato'];
      await conMalaRed(() => compus[una.en]!.correr(args));
    },
    async corrige() {
      dice.set(uno([...dice.keys()]), `Se corrigió ${azar()}`);
      escribir();
    },
    baja: () => uno(compus).bajar(),
    mira: () => conMalaRed(() => uno(compus).mias()),
    aplica: () => conMalaRed(aplicar),
    async pierdeOtroElCelular() {
      const titular = { entorno: { VAREMO_NUBE: nube.config } };
      await programaAparte('celular.py', ['llave', '--json'], titular);
    },
  };
  const quePasa = [
    ...(['decide', 'decide', 'decide', 'retira', 'corrige', 'baja', 'mira', 'aplica'] as const),
  ];
  for (let rato = 0; rato < RATOS; rato++)
    await pasos[rato === RATOS / 2 ? 'pierdeOtroElCelular' : uno(quePasa)]();

  // Vuelve la conexión.
  for (const una of compus) await una.mias();
  await aplicar();
  const listas: Dicho[][] = [];
  for (const una of compus) listas.push((await una.mias()).decisiones);
  const hechas = aplicadas();
  assert.equal(new Set(hechas).size, hechas.length, 'una se aplicó dos veces');
  const cuentas: Record<string, number> = {};
  for (const [id, { en }] of decididas) {
    const { estado } = listas[en]!.find(una => una.id === id) ?? {};
    cuentas[estado] = (cuentas[estado] ?? 0) + 1;
    const cual = `SEMILLA=${semilla} ${id}: ${estado}`;
    if (hechas.includes(id)) assert.equal(estado, 'aplicada', cual);
    else assert.ok(NO_QUEDO.includes(estado), cual);
  }
  assert.ok(Object.keys(cuentas).length > 1, JSON.stringify(cuentas));
});
