// La calidad del encargo se decide y se revisa sin tener la auditoría en la compu.
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { abrirNube, type NubeAbierta } from '../../../suplentes/nube/servidor.ts';
import type { Dicho } from '../../equipo/de-prueba.ts';
import { aDistancia, conAsuntos } from './de-prueba.ts';

const casa = carpetaPasajera();
const { laQueLlevaLuis, quienMira } = aDistancia(casa);
let nube: NubeAbierta;
before(async () => {
  nube = await abrirNube(join(casa, 'nube'));
  nube.datos.despacho.copia = true;
});
after(() => nube.cerrar());

const RAZON = 'Es su primer año con nosotros.';

test('desde su copia, el socio aprueba lo que leyó, y quien revisa la calidad la termina', async () => {
  const luis = await laQueLlevaLuis('calidad');
  conAsuntos(luis);
  const materialidad = (global: number) => {
    const dato = luis.leer('pendientes.json');
    dato.materialidades[2026] = { global, ejecucion: 800_000, trivial: 50_000, base: 'Ventas' };
    luis.escribir('pendientes.json', dato);
  };
  materialidad(1_250_000);
  const julian = await quienMira(luis, 'nube-socio.json');
  const copia = (ruta: string) => JSON.parse(readFileSync(join(julian.carpeta, ruta), 'utf8'));
  const leida = (): Dicho => copia('calculado/calendario.json').calidad;
  const en = ({ huella }: Dicho) => ({ vio: { huella } });
  async function quedo(de: typeof julian, dicha: object): Promise<Dicho> {
    const { id, error } = await de.decidir(dicha);
    if (error) return error;
    await luis.aplicar();
    const { resultado } = await de.como(id);
    return resultado.clase ?? resultado.estado;
  }

  // La aprobó con la materialidad de su copia, y allá ya es otra.
  const planeacion = { tipo: 'aprobar_planeacion', objeto: {}, razon: RAZON };
  materialidad(2_500_000);
  assert.equal(await quedo(julian, { ...planeacion, ...en(leida().planeacion) }), 'cambio');
  await julian.bajar();
  assert.equal(await quedo(julian, { ...planeacion, ...en(leida().planeacion) }), 'aplicada');

  const lleva = { tipo: 'calidad_decidir', objeto: { lleva: 'si', revisor: 'titular' } };
  assert.equal(await quedo(julian, { ...lleva, razon: RAZON, ...en(leida()) }), 'aplicada');
  await luis.correr('auditorias.py', ['anunciar', '--trabajo', luis.trabajo, '--json']);
  await julian.bajar();
  assert.deepEqual(copia('RESUMEN.json').te_espera.calidad, {
    situacion: 'en_revision',
    revisor: 'titular',
  });

  const rosa = await quienMira(luis, 'nube.json', julian);
  const punto = { tipo: 'calidad_revisar', objeto: { punto: 'materialidad' } };
  assert.equal(await quedo(rosa, { ...punto, texto: '', ...en(leida().puntos[0]) }), 'aplicada');
  const fin = { tipo: 'calidad_terminar', objeto: {}, texto: 'Vi los juicios: nada me preocupa.' };
  assert.match(String(await quedo(julian, { ...fin, ...en(leida()) })), /sólo quien revisa/);
  assert.equal(await quedo(rosa, { ...fin, ...en(leida()) }), 'aplicada');
  const { terminada } = luis.leer('calidad.json').ejercicios[2026];
  assert.deepEqual([terminada.nombre, terminada.a_distancia], ['Rosa Peña', true]);
});
