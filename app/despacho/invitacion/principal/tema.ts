import { join } from 'node:path';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import { textos } from '../../../cimientos/nucleo/comun/formas.ts';
import type { ListaDeAuditorias } from '../../../cimientos/nucleo/comun/registros.ts';
import { aparte } from '../../../cimientos/nucleo/principal/aparte.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { crearCuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';
import { MINUTO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da, SigueAuditorias } from '../../../cimientos/nucleo/principal/tema.ts';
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
  /** Su disco puede no estar conectado: en cuanto lo esté. De una en una: la que no se pueda no detiene a las demás. */
  async function cambiarDeGente() {
    const faltan = await deAntes.leer();
    if (faltan.length === 0) return;
    for (const { trabajo, existe, falla } of await lasDeAqui()) {
      if (!faltan.includes(trabajo) || !existe || falla) continue;
      const args = ['otro_despacho', '--json', '--trabajo', trabajo];
      const { codigo } = await base.programa('alta.py', args, { limite: LIMITE });
      if (codigo !== 0) continue;
      await deAntes.cambiar(antes => antes.filter(una => una !== trabajo));
      base.avisarAuditorias();
    }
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
        try {
          await deAntes.cambiar(antes => [...new Set([...antes, ...todas])]);
        } finally {
          await base.programa('alta.py', ['otro_despacho', '--json'], { limite: LIMITE });
        }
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
  const sigueAuditorias: SigueAuditorias = {
    // El disco pudo conectarse con otro nombre.
    cerrada: (trabajo, _, hoy) =>
      hoy && deAntes.cambiar(antes => antes.map(una => (una === trabajo ? hoy : una))),
  };
  return { da: { respuestas, ejemplo, ritmo, sigueAuditorias } satisfies Da };
}
