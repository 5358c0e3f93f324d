// Cuánto se esperó, en toda la corrida, a que la página se quedara quieta.
import type { PaintWait } from './hallazgos.ts';

export function crearEsperas() {
  const esperaDeFotos = {
    fotos: 0,
    n: 0,
    ms: 0,
    cambios: 0,
    otraCaptura: 0,
    topes: [] as string[],
  };

  /** Sin nombre, es otra captura de la misma foto. */
  function anotarEspera(nombre: string | null, espera: PaintWait | null): void {
    if (nombre) esperaDeFotos.fotos++;
    else esperaDeFotos.otraCaptura++;
    if (!espera) return;
    esperaDeFotos.n++;
    esperaDeFotos.ms += espera.ms;
    if (espera.cambio) esperaDeFotos.cambios++;
    if (espera.por === 'tope')
      esperaDeFotos.topes.push(`${nombre ?? 'otra captura'} (${espera.cambio ?? 'sin cuadros'})`);
  }

  function resumenEsperasFoto(): string {
    const { fotos, n, ms, cambios, otraCaptura, topes } = esperaDeFotos;
    const lista = `${topes.slice(0, 12).join('; ')}${topes.length > 12 ? '…' : ''}`;
    return `[foto-espera] ${fotos} fotos: esperó ${(ms / 1000).toFixed(1)} s en total (${n} esperas, ${n ? Math.round(ms / n) : 0} ms en promedio); ${cambios} se movían al empezar a esperar, ${otraCaptura} capturas otra vez porque algo se movió con la captura y ${topes.length} esperas llegaron al tope${lista && `: ${lista}`}`;
  }

  return { anotarEspera, resumenEsperasFoto };
}
