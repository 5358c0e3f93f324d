// Lo que la página pide a la sesión de una auditoría: casi siempre la de la pantalla.

import { FallaDeCarpeta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { enSuAno } from '../../../cimientos/nucleo/principal/ano.ts';
import { avisar } from '../../../cimientos/nucleo/principal/estado.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { sesiones as puente } from '../comun/puente.ts';
import type { Conversacion, MensajePorMandar, RespuestaDeEnvio } from '../comun/registros.ts';
import type { Tarjeta } from '../comun/tarjeta.ts';
import type { PiezasDeSesiones, SesionesDeLaApp } from './crear.ts';

const GB = 2 ** 30;

export function crearCanales(
  sesiones: SesionesDeLaApp,
  piezas: PiezasDeSesiones,
): Respuestas<typeof puente> {
  const { asistentes } = sesiones;
  const { estado, chat, sistema, escritorio } = piezas;
  const { leerRegistro } = piezas.registro;

  const esConocida = (trabajo: string) => leerRegistro().recientes.includes(trabajo);

  /** Las tarjetas que nombra el chat guardado. Sin poder leerlas, el chat se ve sin ellas. */
  async function tarjetasDe(trabajo: string): Promise<Tarjeta[]> {
    const ids = new Set(chat.leer(trabajo).flatMap(r => (r.quien === 'tarjeta' ? [r.id] : [])));
    if (ids.size === 0) return [];
    return (await piezas.tarjetas?.(trabajo, ids).catch(() => [])) ?? [];
  }

  const comoQuedo = async (trabajo: string) => ({
    cortada: (await sesiones.cortadas?.esta(trabajo)) ?? false,
    aMedias: sesiones.quedoAMedias(trabajo),
    leFalta: chat.leFalta?.(trabajo) ?? false,
  });

  function conversacionPara(
    trabajo: string,
    retomada: boolean,
    preguntas: Tarjeta[],
  ): Conversacion {
    // A una que sigue trabajando se le estaría escribiendo el archivo.
    if (!retomada) chat.podar(trabajo);
    const { eventos, ...como } = asistentes.estado(trabajo);
    return {
      ok: true,
      retomada,
      chat: chat.leer(trabajo),
      preguntas,
      ...como,
      detenidos: asistentes.tomarDetenidos(trabajo),
      eventos: retomada ? eventos : [],
    };
  }

  /** Copiar lo que va con él puede tardar. */
  async function decirle(mensaje: MensajePorMandar, trabajo: string): Promise<RespuestaDeEnvio> {
    const llego = mensaje.loNuevo
      ? await piezas.traerLoNuevo(trabajo, mensaje.loNuevo === 'revisar').catch(() => null)
      : null;
    const dicho = [llego?.nota, mensaje.texto].filter(Boolean).join('\n\n');
    const { texto, yaLoSabe } = await sesiones.conSuNombre(
      trabajo,
      await sesiones.conSuAno(trabajo, dicho),
    );
    const adjuntos = textos(mensaje.adjuntos);
    const texta = (dicho: unknown) => (typeof dicho === 'string' ? dicho : undefined);
    const [visible, nota] = [texta(mensaje.visible), texta(mensaje.nota)];
    const hecho =
      adjuntos.length > 0
        ? await piezas.conAdjuntos(trabajo, texto, adjuntos)
        : { contenido: texto };
    if ('error' in hecho) return hecho;
    const { contenido } = hecho;
    const respuesta = mensaje.esperar
      ? await asistentes.esperar(trabajo, {
          id: String(mensaje.esperar),
          alFinal: mensaje.alFinal === true,
          contenido,
          texto,
          visible,
          nota,
          adjuntos,
        })
      : asistentes.enviar(trabajo, contenido, {
          ahora: mensaje.ahora === true,
          visible,
          nota,
          adjuntos,
        });
    if (respuesta) yaLoSabe();
    if (respuesta) sesiones.cortadas?.seguir(trabajo);
    if (respuesta) void llego?.dicho().catch(() => {});
    // Con esta respuesta la página ya no lo cuida: antes tiene que estar en el disco.
    await asistentes.asentado(trabajo);
    return respuesta;
  }

  return {
    async abrirSesion(trabajo) {
      if (estado.carpeta !== trabajo || !(await sesiones.cuentaListaParaClientes())) return false;
      if (await sesiones.seMudo(trabajo)) return false;
      // Puede ser una página nueva: la anterior ya no recibe nada.
      sesiones.tomar(null);
      const alEsperar = () => avisar(estado, puente.alEsperandoSesion);
      const abierta = await asistentes.abrir(trabajo, { alEsperar }).catch(error => {
        // Su frase es para la persona; lo demás se vuelve a intentar al escribirle.
        if (error instanceof FallaDeCarpeta) throw error;
        return null;
      });
      // Antes de tomarla: desde ahí, lo que se conteste y lo que llegue no se repiten.
      const [quedo, preguntas] = await Promise.all([comoQuedo(trabajo), tarjetasDe(trabajo)]);
      // Pudo cerrarse apenas abrió.
      if (!abierta?.entrada.sesion?.escucha || estado.carpeta !== trabajo) return false;
      sesiones.tomar(trabajo);
      return { ...conversacionPara(trabajo, abierta.retomada, preguntas), ...quedo };
    },

    async antesDeCambiar(destino) {
      const { trabaja, lleno, detras } = asistentes.antesDeCambiar(destino);
      const aqui = estado.carpeta;
      return {
        trabaja,
        lleno,
        detras: await Promise.all(detras.map(sesiones.empresaDe)),
        aqui: aqui && (await sesiones.empresaDe(aqui)),
        gb: Math.round(sistema.memoria / GB),
        maximo: asistentes.maximo,
      };
    },

    async enviar(pedido, trabajo) {
      const mensaje: MensajePorMandar = typeof pedido === 'string' ? { texto: pedido } : pedido;
      // La persona ya ve otra: su asistente lo atiende por detrás. La de la pantalla la abre la página.
      const escucha = () => {
        const entrada = asistentes.de(trabajo);
        // La que otro mensaje está abriendo todavía no oye a nadie: se espera igual que él.
        return Boolean(entrada?.sesion?.escucha && !entrada.cerrando);
      };
      if (!escucha() && estado.carpeta !== trabajo) await sesiones.abrirDetras(trabajo);
      if (!escucha()) return false;
      const llega = () => decirle(mensaje, trabajo);
      return asistentes.mientrasLlega(trabajo, llega, mensaje.ahora === true);
    },

    quitarEspera: (id, trabajo) => asistentes.quitarEspera(trabajo, String(id)),

    detener({ corta, siNoOye = false }, trabajo) {
      if (!asistentes.de(trabajo)?.sesion?.sorda)
        return !siNoOye && asistentes.detener(trabajo, { corta });
      sesiones.detenerla(trabajo);
      return true;
    },

    async chatGuardado(trabajo) {
      await asistentes.rescatar(trabajo);
      const [quedo, preguntas] = await Promise.all([comoQuedo(trabajo), tarjetasDe(trabajo)]);
      return { trabajo: enSuAno(trabajo), chat: chat.leer(trabajo), preguntas, ...quedo };
    },

    loEscrito: trabajo => asistentes.caja(trabajo),
    guardarEscrito({ trabajo, cajas, esperan, seSuma }) {
      if (!esConocida(trabajo)) return false;
      return asistentes.guardarCaja(trabajo, cajas, seSuma ? 'todo' : textos(esperan));
    },

    anotarTarjeta: (id, trabajo) => asistentes.anotarTarjeta(trabajo, String(id ?? '')),

    detenerParaCambiar(trabajo) {
      sesiones.detenerla(trabajo);
      return true;
    },

    elegirArchivos: () => escritorio.elegirArchivos({ titulo: 'Subir al chat', varios: true }),
  };
}
