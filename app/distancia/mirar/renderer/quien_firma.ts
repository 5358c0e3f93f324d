// «Lo que espera de ti» en una copia. Si la auditoría no dice quién la firma, el socio se lo manda a su compu.
import type { Espera } from '../../../agenda/teespera/comun/teespera.ts';
import { loQueFija } from '../../../agenda/visitas/renderer/a_distancia.ts';
import { laFirmaba } from '../../../cimientos/nube/comun/palabras.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { quienAplica, soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { firmaEsta, firmaOtro } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { repintarVisor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { noSePudo, preguntaEn } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { yaSeMandoQuienFirma } from '../../../despacho/cuenta/renderer/espera.ts';
import { yaLaDecidio } from '../../../dudas/correcciones/renderer/de_copia.ts';
import type { Pendiente } from '../../../dudas/pendientes/comun/panel.ts';
import { yaSeMando } from '../../../dudas/pendientes/renderer/de_copia.ts';
import { esperaAntesDeFirmar } from '../../../firma/antes/renderer/espera.ts';
import { esperaDeLaCalidad, revisaLaCalidad } from '../../../firma/calidad/renderer/espera.ts';
import { decidirDistancia } from '../../decisiones/renderer/decidir.ts';
import { yaDecidio } from '../../decisiones/renderer/vecinos.ts';
import { loQueDecideEnLaCopia } from '../comun/espera.ts';
import { preguntaQuienFirmaAhi, sociosDeLaCopia } from '../comun/firma.ts';
import { quienLaLleva } from '../comun/pedir.ts';
import { porDecidir, porPlaticar } from '../comun/por_decidir.ts';

/** Los socios del despacho, para esa copia. */
let socios: { empresa: string; lista: Parameters<typeof sociosDeLaCopia>[0] } | null = null;
let pidiendo = false;

async function traer(empresa: string): Promise<void> {
  if (pidiendo) return;
  pidiendo = true;
  try {
    const dicho = await varemo.calidadSocios();
    // Sin la nube no se sabe quiénes son: se vuelve a preguntar cuando el panel se pinte otra vez.
    if ('error' in dicho) return;
    socios = { empresa, lista: dicho.lista };
  } catch {
    return;
  } finally {
    pidiendo = false;
  }
  // Mientras llegaba pudo abrirse otra copia: con ésa se vuelve a preguntar.
  if (soloVer) repintarVisor('correcciones');
}

function tarjetaFirmaCopia(): Espera[] {
  const { correcciones, empresa: nombre, ejercicio } = visor ?? {};
  if (!soloVer?.decide || soloVer.papel === 'encargado' || soloVer.socio === false) return [];
  if (correcciones?.firma?.persona_id) return [];
  const { empresa } = soloVer;
  if (socios?.empresa !== empresa) {
    void traer(empresa);
    return [];
  }
  const lista = sociosDeLaCopia(socios.lista, correcciones?.yo);
  if (lista.length === 0) return [];
  // A quien se escogió y ya no es socio, se escoge otro.
  const ya = yaDecidio('socio_firma', uno => lista.some(({ id }) => id === uno.persona));
  if (ya && !ya.otraVez) return [];
  const porQue = soloVer.firmaba ? laFirmaba(soloVer.firmaba) : 'no dice qué socio la firma';
  const quien = quienAplica()!;
  // Sin la nube no se sabe si está prendida.
  const apagada =
    quien.enLinea || soloVer.sinRed ? '' : ': está apagada, así que le llega cuando se prenda';
  return [
    {
      clave: 'socioFirma',
      tono: 'warn',
      titulo: 'Quién la firma, por poner',
      n: 1,
      detalle: `Esta auditoría ${porQue}: mientras, espera lo que sólo autoriza quien la firma. ¿Quién la firma? Se lo mandas a ${quienLaLleva(quien)}, que lo pone en su alta${apagada}.`,
      boton: '',
      opciones: lista.map(uno => [uno.id, uno.nombre] as const),
      copia: {
        titulo: `${nombre}, ${ejercicio}`,
        en: { empresa, compu: soloVer.compu, ejercicio: String(ejercicio ?? '') },
        reales: Object.fromEntries(lista.map(uno => [uno.id, uno.real])),
      },
    },
  ];
}

/** Los pendientes que en la copia a la vista esperan su «Así». */
export function losDeAsi(): Pendiente[] {
  if (!soloVer || revisaLaCalidad()) return [];
  return porDecidir(visor?.pendientes ?? null, soloVer, firmaOtro()).filter(p => !yaSeMando(p));
}

/** Los que ahí decide la persona sin que el asistente le recomiende qué. */
export function losQuePlatica(): Pendiente[] {
  const { pendientes = null } = visor ?? {};
  if (!soloVer || !pendientes || revisaLaCalidad()) return [];
  const conAsi = porDecidir(pendientes, soloVer, firmaOtro());
  const suyo = { papel: soloVer.papel, laFirmo: firmaEsta() };
  // Lo de un documento apartado sí trae qué hacer, y se decide donde se puede abrir.
  return porPlaticar(pendientes.abiertas, conAsi, suyo).filter(p => !p.apartado && !yaSeMando(p));
}

/** Lo que espera de la persona en la copia a la vista, en su orden. */
export function esperaEnLaCopia(): Espera[] {
  if (!soloVer || yaCerrada()) return [];
  if (!soloVer.decide) return esperaDeLaCalidad();
  const { correcciones } = visor ?? {};
  const insistidas = correcciones?.decide.puede ? correcciones.esperaSocio : [];
  return [
    ...tarjetaFirmaCopia(),
    ...esperaDeLaCalidad(),
    ...esperaAntesDeFirmar(),
    ...loQueDecideEnLaCopia({
      autorizar: insistidas.filter(una => !una.esperaPrueba && !yaLaDecidio(una)).length,
      conAsi: losDeAsi().length,
      fija: loQueFija(),
      platicar: losQuePlatica().length,
    }),
  ];
}

/** El botón de un socio, en la copia o en el panel de quien decide en ella: pregunta ahí mismo y lo manda. */
export function mandarQuienFirma({ copia: suya }: Espera, boton: HTMLButtonElement): void {
  const persona = boton.value;
  const nombre = suya?.reales[persona];
  const fila = boton.closest<HTMLElement>('.te-espera-fila');
  if (!suya || !nombre || !fila) return;
  const elegido = { id: persona, real: nombre, nombre: boton.textContent ?? nombre };
  preguntaEn(fila, preguntaQuienFirmaAhi(suya.titulo, elegido), async () => {
    const dicho = await decidirDistancia({
      copia: suya.en,
      tipo: 'socio_firma',
      objeto: { persona, nombre },
      titulo: `La firma ${nombre}`,
    });
    if ('error' in dicho) throw noSePudo(dicho.error);
    yaSeMandoQuienFirma(suya.en);
  });
}
