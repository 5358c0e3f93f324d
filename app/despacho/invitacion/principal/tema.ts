import { join } from 'node:path';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import type { ListaDeAuditorias } from '../../../cimientos/nucleo/comun/registros.ts';
import { aparte } from '../../../cimientos/nucleo/principal/aparte.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { crearCuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';
import { MINUTO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import { crearInvitacion } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Base;
  nube: Nube;
  accesos: { olvidarCola(): Promise<unknown> };
  copiasDelDespacho: { cambioLaPersona(): Promise<void>; quitarLasQueYaNo(): Promise<void> };
  auditorias: {
    anunciarAuditorias(): Promise<unknown>;
    listaAuditorias(): Promise<ListaDeAuditorias>;
  };
  plantillas: { revisarPlantillas(): Promise<void> };
  reparto: { vueltaEquipo(): Promise<unknown> };
}

/** La página lee primero su cuenta. */
const DESPUES = 1500;
const LIMITE = 60_000;

export function invitacion(casa: Necesita) {
  const { base, nube } = casa;
  /** También la que hoy no se encuentra: con su disco, el despacho la vería igual. */
  async function lasDeAqui() {
    const { auditorias } = await casa.auditorias.listaAuditorias();
    return auditorias.filter(una => !una.ejemplo && !una.prueba);
  }
  /** Las que todavía dicen que las firma el titular de su despacho de antes: se llama igual que el de ahora. */
  const deAntes = crearCuaderno(join(base.datos, 'de_otro_despacho.json'), textos);
  /** Su disco puede no estar conectado: en cuanto lo esté. */
  async function cambiarDeGente() {
    const faltan = await deAntes.leer();
    if (faltan.length === 0) return;
    const estan = (await lasDeAqui())
      .filter(({ trabajo, existe, falla }) => faltan.includes(trabajo) && existe && !falla)
      .map(({ trabajo }) => trabajo);
    if (estan.length === 0) return;
    const suyas = estan.flatMap(trabajo => ['--trabajo', trabajo]);
    const args = ['otro_despacho', '--json', ...suyas];
    const { salida } = await base.programa('alta.py', args, { limite: LIMITE });
    const dicho = ultimoJson(salida);
    const cambiadas = esRegistro(dicho) && Array.isArray(dicho.cambiadas) ? dicho.cambiadas : [];
    const ya = cambiadas.map(n => estan[n]);
    await deAntes.cambiar(antes => antes.filter(una => !ya.includes(una)));
    base.avisarAuditorias();
  }
  const respuestas = crearInvitacion({
    ...base,
    nube,
    async alCambiarDePersona() {
      await casa.accesos.olvidarCola();
      await casa.copiasDelDespacho.cambioLaPersona();
    },
    async auditoriasDeAqui() {
      return (await lasDeAqui()).map(({ empresa }) => empresa);
    },
    alCambiarDeDespacho: () =>
      aparte(async () => {
        const todas = (await lasDeAqui()).map(({ trabajo }) => trabajo);
        await deAntes.cambiar(antes => [...new Set([...antes, ...todas])]);
        await base.programa('alta.py', ['otro_despacho', '--json'], { limite: LIMITE });
        await cambiarDeGente();
      }, base.anotar),
    alEntrar: () =>
      setTimeout(() => {
        void aparte(() => casa.plantillas.revisarPlantillas(), base.anotar);
        void aparte(() => casa.copiasDelDespacho.quitarLasQueYaNo(), base.anotar);
        void aparte(() => casa.auditorias.anunciarAuditorias(), base.anotar);
        // Con lo que contesta la nube sabe cuáles ya no entran, antes de ver lo que llevaban.
        void aparte(() => casa.reparto.vueltaEquipo(), base.anotar);
      }, DESPUES),
  });
  const ritmo = {
    alAbrir: [[0, cambiarDeGente]] as const,
    cada: [[MINUTO, cambiarDeGente]] as const,
  };
  return { da: { respuestas, ejemplo, ritmo } satisfies Da };
}
