"""Las fórmulas de Excel y los campos de Word que sólo usan lo que el mismo archivo trae.

    =SUM(B2:B9)                     sí
    =HYPERLINK("https://sat.gob.mx","SAT")    sí: a dónde lleva está escrito
    =HYPERLINK("https://x/?"&B5,"Ver")        no: la dirección se llevaría la cifra
    ='[Otro.xlsx]Hoja'!A1           no
"""

import re
from collections.abc import Collection, Iterator

from cimientos.formato.formulas import DE_SIEMPRE, EN_INGLES, PREGUNTAN, sin_textos
from expediente.nombres import plano

# «TABLA» es como aquí se dice una tabla de datos.
_NUEVAS = """
    ACOT ACOTH AGGREGATE ARABIC ARRAYTOTEXT BASE BETA.DIST BETA.INV BINOM.DIST BINOM.DIST.RANGE BINOM.INV BITAND BITLSHIFT BITOR
    BITRSHIFT BITXOR BYCOL BYROW CEILING.MATH CEILING.PRECISE CHISQ.DIST CHISQ.DIST.RT CHISQ.INV CHISQ.INV.RT CHISQ.TEST CHOOSECOLS
    CHOOSEROWS COMBINA CONCAT CONFIDENCE.NORM CONFIDENCE.T COT COTH COVARIANCE.P COVARIANCE.S CSC CSCH DAYS DECIMAL DROP ENCODEURL
    ERF.PRECISE ERFC.PRECISE EXPAND EXPON.DIST F.DIST F.DIST.RT F.INV F.INV.RT F.TEST FILTER FLOOR.MATH FLOOR.PRECISE FORECAST.ETS
    FORECAST.ETS.CONFINT FORECAST.ETS.SEASONALITY FORECAST.ETS.STAT FORECAST.LINEAR FORMULATEXT GAMMA GAMMA.DIST GAMMA.INV
    GAMMALN.PRECISE GAUSS GROUPBY HSTACK HYPGEOM.DIST IFNA IFS IMCOSH IMCOT IMCSC IMCSCH IMSEC IMSECH IMSINH IMTAN ISFORMULA ISOMITTED
    ISOWEEKNUM LAMBDA LET LOGNORM.DIST LOGNORM.INV MAKEARRAY MAP MAXIFS MINIFS MODE.MULT MODE.SNGL MUNIT NEGBINOM.DIST NORM.DIST
    NORM.INV NORM.S.DIST NORM.S.INV NUMBERVALUE PDURATION PERCENTILE.EXC PERCENTILE.INC PERCENTOF PERCENTRANK.EXC PERCENTRANK.INC
    PERMUTATIONA PHI PIVOTBY POISSON.DIST QUARTILE.EXC QUARTILE.INC RANDARRAY RANK.AVG RANK.EQ REDUCE REGEXEXTRACT REGEXREPLACE
    REGEXTEST RRI SCAN SEC SECH SEQUENCE SHEET SHEETS SINGLE SKEW.P SORT SORTBY STDEV.P STDEV.S SWITCH T.DIST T.DIST.2T T.DIST.RT
    T.INV T.INV.2T T.TEST TAKE TEXTAFTER TEXTBEFORE TEXTJOIN TEXTSPLIT TOCOL TOROW TRIMRANGE UNICHAR UNICODE UNIQUE VALUETOTEXT VAR.P
    VAR.S VSTACK WEIBULL.DIST WRAPCOLS WRAPROWS XLOOKUP XMATCH XOR Z.TEST ANCHORARRAY TABLA RANDBETWEEN
    DBCS EUROCONVERT USDOLLAR
""".split()
_FUNCIONES = (DE_SIEMPRE | {*_NUEVAS}) - PREGUNTAN
# Las que no se usan aquí, y con las que tampoco se puede llamar una función que defina el libro: el programa usaría la suya.
_NO_SON_DEL_LIBRO = DE_SIEMPRE | set(
    "WEBSERVICE FILTERXML IMAGE STOCKHISTORY FIELDVALUE DDE EXEC REGISTER IMPORTTEXT IMPORTCSV IMPORTDATA IMPORTXML IMPORTHTML IMPORTFEED"
    " IMPORTRANGE GOOGLEFINANCE COPILOT TRANSLATE DETECTLANGUAGE PY".split()
)
# La más larga que abre Excel.
_LO_MAS = 8192
_MARCA = re.compile(r"^(?:_XLFN\.|_XLWS\.)+")
_LLAMA = re.compile(r"([^\W\d][\w.]*)\s*\(")
# `[1]Hoja!A1`, `[1]!Nombre`, y no `Tabla1[Importe]`, que es del mismo libro.
_OTRO_LIBRO = re.compile(r"\[[^\[\]]+\][^\[\]'!(),]*!")
# Su columna se puede llamar «Saldo [MXN]»: ahí cada corchete lleva antes su apóstrofo.
_DE_TABLA = re.compile(r"\[(?:'.|[^\[\]']|\[(?:'.|[^\[\]'])*\])*\]")
_HYPERLINK = re.compile(r"\bHYPERLINK\s*\(", re.IGNORECASE)
_TEXTO = re.compile(r'"((?:[^"]|"")*)"')

# Lo que Word calcula con el documento, con su hora o con quien lo abre.
_CAMPOS = set(
    """
    = ADDIN ADVANCE AUTHOR AUTONUM AUTONUMLGL AUTONUMOUT BIBLIOGRAPHY CITATION COMMENTS COMPARE CREATEDATE DATE DOCPROPERTY
    DOCVARIABLE EDITTIME EMBED EQ FILENAME FILESIZE FORMCHECKBOX FORMDROPDOWN FORMTEXT GOTOBUTTON HYPERLINK IF INDEX KEYWORDS LASTSAVEDBY
    LISTNUM MERGEFIELD NOTEREF NUMCHARS NUMPAGES NUMWORDS PAGE PAGEREF PRINTDATE QUOTE REF REVNUM SAVEDATE SECTION SECTIONPAGES SEQ
    SET SHAPE STYLEREF SUBJECT SYMBOL TA TC TEMPLATE TIME TITLE TOA TOC USERADDRESS USERINITIALS USERNAME XE
    """.split()
)
# Con dos diagonales, lo que sigue es otra compu: «file://home/x» es la que se llame «home».
_EN_SU_DISCO = re.compile(
    r"(?:file:(?://(?:localhost)?)?/?)?[A-Za-z]:[\\/](?![\\/])|(?:file:(?://(?:localhost)?)?)?/(?:Users|home|Volumes)/"
)
_CON_ESQUEMA = re.compile(r"[A-Za-z][A-Za-z\d+.-]*:")


def esta_en_un_disco(destino: str) -> bool:
    """Word apunta así el machote con que se hizo, como `file:///C:\\Users\\Ana\\…\\Normal.dotm`: por él no sale nada."""
    return bool(_EN_SU_DISCO.match(destino))


def es_liga_llana(destino: str) -> bool:
    """Lo que sólo se abre si alguien la pica, y dice a dónde va: nunca otra compu de la red, que recibiría su cuenta."""
    # Los programas no hacen caso de los blancos que traiga en medio.
    destino = re.sub(r"[\t\r\n]", "", destino.strip())
    if re.match(r"https?://[^\\/\s]|mailto:|tel:", destino, re.IGNORECASE) or esta_en_un_disco(destino):
        return True
    return not _CON_ESQUEMA.match(destino) and not re.match(r"[\\/]{2}", destino)


def a_donde_llevan(formula: str) -> Iterator[str | None]:
    """La dirección de cada `HYPERLINK`, si está escrita; None si la arma con algo más."""
    dicha = sin_textos(formula, con_su_lugar=True)
    for liga in _HYPERLINK.finditer(dicha):
        suya = re.compile(r'\s*"(\d+)"\s*([,)])?').match(dicha, liga.end())
        escrita = _TEXTO.match(formula, int(suya[1])) if suya else None
        # La que empieza con «#» lleva a otra parte del mismo libro, diga lo que diga después.
        adentro = escrita is not None and escrita[1].startswith("#")
        yield escrita[1] if escrita and suya and (suya[2] or adentro) else None


def sale(
    formula: str, hojas: Collection[str] = (), nombres: Collection[str] = (), tambien: Collection[str] = ()
) -> bool:
    """Si usa algo que no trae el mismo libro. `nombres`: las funciones que el libro define; `tambien`: las de Excel que ahí valen."""
    if len(formula) > _LO_MAS or _liga_mala(formula):
        return True
    # `[0]!` es este mismo libro.
    dicha = sin_textos(formula).replace("[0]!", "")

    def sin_la_hoja(una: re.Match[str]) -> str:
        suya = una[1].replace("''", "'")
        # «Ene:Dic» son varias seguidas. Una se puede llamar «Bancos | MXN»; otra con «|» es de otro programa.
        return "" if suya in hojas or not re.search(r"[\[\]\\/|]", suya) else una[0]

    dicha = re.sub(r"'((?:[^']|'')*)'!", sin_la_hoja, dicha)
    if "'" in re.sub(_DE_TABLA, "", dicha) or _OTRO_LIBRO.search(dicha):
        return True
    dicha = re.sub(_DE_TABLA, "", dicha)
    if "|" in dicha:
        return True
    llama = {una.upper() for una in _LLAMA.findall(dicha)}
    # Con su marca es de Excel, aunque el libro defina otra que se llame igual.
    suyas = ({una.upper() for una in nombres} - _NO_SON_DEL_LIBRO) | {*tambien}
    return any(
        _MARCA.sub("", una) not in _FUNCIONES and una not in suyas and not una.startswith("_XLPM.") for una in llama
    )


def lleva_fuera(formula: str) -> bool:
    """Una liga a otra parte del mismo libro no."""
    return any(una is None or not una.startswith("#") for una in a_donde_llevan(formula))


def _liga_mala(formula: str) -> bool:
    return any(una is None or not es_liga_llana(una) for una in a_donde_llevan(formula))


def en_ingles(formula: str) -> str:
    """De una que se escribió en español, cómo se llaman sus funciones en el archivo."""
    suyas = dict.fromkeys(una for una in _LLAMA.findall(sin_textos(formula)) if plano(una) in EN_INGLES)
    return ", ".join(f"{EN_INGLES[plano(una)]} y no {una}" for una in suyas)


def como_va(formula: str) -> str:
    """De una que sale, con qué se arregla."""
    if en_ingles(formula):
        return "en el archivo, las funciones van en inglés"
    if _liga_mala(formula):
        return "la dirección de un HYPERLINK va escrita, sin calcularla, y no es de otra compu de la red"
    if re.search(r"\bINDIRECT\s*\(", sin_textos(formula), re.IGNORECASE):
        return "la hoja de un INDIRECT va escrita, ahí o en una celda tecleada, y sin / ni corchetes"
    return "sale del libro, o Excel no la conoce; deja sólo su valor"


def campo_sale(campo: str) -> bool:
    """`campo` es lo que dice entre sus llaves; un campo adentro de otro llega como «{}»."""
    cual, _, resto = campo.strip().partition(" ")
    if cual.startswith("="):
        return False
    if cual.upper() not in _CAMPOS:
        return bool(campo.strip())
    if cual.upper() != "HYPERLINK":
        return False
    destino = re.match(r'\s*(?:"([^"]*)"|([^\s\\]\S*))?', resto)
    return (
        "{}" in campo
        or resto.lstrip().startswith("\\\\")
        or bool(destino and not es_liga_llana(destino[1] or destino[2] or ""))
    )
