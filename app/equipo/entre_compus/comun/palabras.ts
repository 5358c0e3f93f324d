// «De tu equipo»: las pastillas y las notas de cada cosa que espera en otra compu.

import { DEL_SOCIO } from '../../../cimientos/nube/comun/decide.ts';
import type { Pastilla } from '../../../cimientos/panel/comun/estados.ts';
import { citado } from '../../../cimientos/texto/comun/comillas.ts';
import { conPunto, sinPunto } from '../../../cimientos/texto/comun/frases.ts';
import { rangoIds } from '../../../cimientos/texto/comun/rangos.ts';
import type { CorregirEnPantalla, PendienteEnPantalla, PreguntaEnPantalla } from './pantalla.ts';
import type { PapelEnOtra } from './papeles.ts';
import { lista } from './quien.ts';

const uno = (n: number, singular: string, plural: string) => (n === 1 ? singular : plural);

const juntas = (...chips: (Pastilla | null | undefined | false)[]): Pastilla[] =>
  chips.flatMap(chip => chip || []);

export function pastillasDePregunta(q: PreguntaEnPantalla): Pastilla[] {
  const { deOtra, estadoEquipo, paraMi, pasada } = q;
  const a = pasada?.a;
  return juntas(
    paraMi && { texto: `Te la pasó ${pasada?.por || deOtra.quien}`, tono: 'warn' },
    !paraMi &&
      a && {
        texto: `Se la pasaron a ${a.persona || a.nombre_compu || 'otra persona'}`,
        tono: '',
      },
    estadoEquipo,
  );
}

export function pastillasDePendiente(p: PendienteEnPantalla): Pastilla[] {
  if (p.seQuedo) return juntas(p.contestada ? { texto: 'Contestada', tono: '' } : p.estadoEquipo);
  const n = p.detenidos.length;
  // De quien no lo decide, o si alguien más ya lo contestó, no es su respuesta.
  const suya = p.meEspera || p.respondida?.mia === true;
  const espera = (): Pastilla | null => {
    if (p.para === 'socio')
      return {
        texto: p.esperaSocio
          ? 'Espera al socio que firma'
          : p.socioDecide
            ? 'Lo decides tú, como socio'
            : 'Lo decide el socio que firma',
        tono: '',
      };
    if (p.esperaPrueba) return { texto: 'Espera la prueba del cliente', tono: '' };
    return p.avisoAbierto ? { texto: 'Su asistente dejó un aviso', tono: '' } : null;
  };
  return juntas(
    p.estadoEquipo,
    n > 0 && { texto: `Detiene ${n} ${uno(n, 'papel', 'papeles')}`, tono: 'warn' },
    p.prioritario === true && { texto: 'Prioritario', tono: '' },
    espera(),
    ...lista(p.corrige).map(
      (papel): Pastilla => ({
        texto: `Con ${suya ? 'tu' : 'la'} respuesta se corrige ${citado(papel)}`,
        tono: 'warn',
      }),
    ),
  );
}

/** Dónde o quién lo decide, si no es quien lo lee. */
export const quienLoDecide = (p: PendienteEnPantalla): string | null =>
  p.seQuedo ? null : (p.dondeSeDecide ?? (p.para === 'socio' && !p.socioDecide ? DEL_SOCIO : null));

/** Lo que se acepta en la ficha de la empresa; de un cambio, también lo que se quita. */
export const loQueDiriaLaFicha = ({ texto = '', antes }: { texto?: string; antes?: string }) =>
  antes ? `en lugar de “${sinPunto(antes)}”, ${texto}` : texto;

/** Lo que se lee de una pregunta, debajo de su título. */
export function notasDePregunta(q: PreguntaEnPantalla): string[] {
  const { duda, evidencia, ficha, fundamento, pregunta, puedo, recomendacion, titulo } = q;
  const quien = q.soloAhi
    ? `Se contesta en ${q.deOtra.compuDe}.`
    : 'La contesta quien dirige la auditoría, o a quien se la pasen.';
  const seccion = ficha?.seccion ? ` (sección ${ficha.seccion})` : '';
  return [
    ficha ? `Para la ficha de la empresa${seccion}: ${loQueDiriaLaFicha(ficha)}` : '',
    !ficha && pregunta && pregunta !== titulo ? pregunta : '',
    typeof duda === 'string' && duda ? `Lo que dudó el asistente revisor: ${duda}` : '',
    // Varias cosas que se aceptan de una vez se leen una por una.
    ...(recomendacion && q.se_anota ? `Se anota: ${recomendacion}`.split('\n') : []),
    recomendacion && !q.se_anota ? `Recomiendo: ${recomendacion}` : '',
    evidencia ? `Por qué: ${evidencia}` : '',
    fundamento ? `Fundamento: ${fundamento}` : '',
    !puedo && !q.estadoEquipo ? quien : '',
  ].filter(Boolean);
}

/** «Reclasificar el anticipo (Cédula!D14)» sin sus celdas: ésas están en «Qué cambió». */
const sinCeldas = (que: string) => que.replace(/\s*\([^()]*!\$?[A-Z]+\$?\d+[^()]*\)/g, '');

/** Un papel por corregir en otra compu: qué se le corrige, qué espera y en qué va lo que se pidió de él. */
export function corregirEnPalabras(x: CorregirEnPantalla, suyo: PapelEnOtra | undefined) {
  const { compuDe } = x.deOtra;
  const corrige = lista(x.corregir).map(
    ({ que }) =>
      `${x.seQuedo ? 'Se quedó sin corregir' : 'Se corrige'}: ${conPunto(sinPunto(sinCeldas(que)))}`,
  );
  const pedido = suyo?.estadoEquipo ?? null;
  if (x.seQuedo) return { corrige, pedido, espera: null };
  if (x.faltan.length > 0) {
    const espera = `Espera tu respuesta a ${rangoIds(x.faltan)}: con ella se corrige solo, en ${compuDe}.`;
    return { corrige, pedido, espera };
  }
  if (x.porDecidir.length > 0) {
    const espera = `Espera a que se decida ${rangoIds(x.porDecidir)}: entonces se corrige solo, en ${compuDe}.`;
    return { corrige, pedido, espera };
  }
  // Las que le tocan a alguien más todavía no están.
  if (suyo && suyo.faltan.length > 0)
    return {
      corrige,
      pedido,
      espera: `Espera la respuesta a ${rangoIds(suyo.faltan)}: con ella se corrige solo, en ${compuDe}.`,
    };
  const ya = uno(x.espera.length, 'Su respuesta ya está: se', 'Sus respuestas ya están: se');
  const alPedirlo = suyo?.puedo.corregir ? ' o al pedirlo aquí' : '';
  const seCorrige = `${x.espera.length > 0 ? ya : 'Se'} corrige en ${compuDe}`;
  return { corrige, pedido, espera: `${seCorrige}, al revisar lo nuevo${alPedirlo}.` };
}

/** Las listas donde salen los papeles que lleva esa compu, con cuántos. */
export function tambienLleva(suyos: readonly PapelEnOtra[]) {
  const LISTAS = [
    ['listo', 'Para revisar', '#lista-revisar'],
    ['espera', 'Les falta', '#lista-falta'],
    ['por_instruir', 'Por instruir', '#lista-instruir'],
  ] as const;
  return LISTAS.flatMap(([enEstado, titulo, lista]) => {
    const [primero, ...otros] = suyos.filter(({ estado }) => estado === enEstado);
    return primero
      ? [{ texto: `${titulo} · ${otros.length + 1}`, lista, llave: primero.llave }]
      : [];
  });
}
