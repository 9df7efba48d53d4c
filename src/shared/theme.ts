/** The two themes of the whole client. Every embedded view gets both records and is told which one to show. */

const shape = { borderRadius: 18, borderRadiusLarge: 30 };

const rgba = (red: number, green: number, blue: number, opacity = 1) =>
  `rgba(${red}, ${green}, ${blue}, ${opacity})`;

const white = rgba(255, 255, 255);
const ink = rgba(42, 42, 42);
const night = rgba(21, 21, 21);
const snow = rgba(240, 240, 240);
const slate = rgba(68, 68, 68);

const group = (light: string, main: string, dark: string) => ({ light, main, dark, contrastText: white });

const warning = group(rgba(255, 242, 99), rgba(251, 192, 45), rgba(196, 144, 0));
const success = group(rgba(148, 255, 197), rgba(96, 211, 148), rgba(37, 161, 102));
const neutral = group(rgba(164, 164, 164), rgba(117, 117, 117), rgba(73, 73, 73));

const custom = {
  dark: night,
  grey: ink,
  light: slate,
  whiteish: rgba(252, 252, 252),
  orange: rgba(255, 140, 66),
  black: rgba(0, 0, 0),
  snackbar: {
    light: { main: rgba(213, 213, 213), contrastText: ink },
    dark: { main: night, contrastText: white },
  },
};

const alwaysSame = {
  background: { accent: rgba(247, 251, 255), paper: white, light: slate },
  text: {
    main: white,
    contrastText: white,
    dark: rgba(0, 0, 0, 0.6),
    light: rgba(255, 255, 255, 0.6),
  },
};

function components(text: string, thumb: string, track: string) {
  const active = { backgroundColor: rgba(95, 95, 95) };
  return {
    MuiButton: {
      styleOverrides: {
        containedPrimary: { color: white },
        outlined: {
          borderWidth: 2,
          '&:hover': { borderWidth: 2 },
          '&.Mui-disabled': { borderWidth: 2 },
        },
      },
    },
    MuiList: { styleOverrides: { root: { boxSizing: 'border-box' as const } } },
    MuiTypography: { styleOverrides: { root: { color: text } } },
    MuiCssBaseline: {
      styleOverrides: {
        body: {
          color: 'unset',
          backgroundColor: 'unset',
          scrollbarColor: `${thumb} ${track}`,
          '&::-webkit-scrollbar, & *::-webkit-scrollbar': { backgroundColor: track },
          '&::-webkit-scrollbar-thumb, & *::-webkit-scrollbar-thumb': {
            borderRadius: 8,
            backgroundColor: thumb,
            minHeight: 24,
          },
          '&::-webkit-scrollbar-thumb:focus, & *::-webkit-scrollbar-thumb:focus': active,
          '&::-webkit-scrollbar-thumb:active, & *::-webkit-scrollbar-thumb:active': active,
          '&::-webkit-scrollbar-thumb:hover, & *::-webkit-scrollbar-thumb:hover': active,
          '&::-webkit-scrollbar-corner, & *::-webkit-scrollbar-corner': { backgroundColor: track },
        },
      },
    },
  };
}

const typography = { fontFamily: ['Roboto', 'Helvetica', 'Arial', 'sans-serif'].join(',') };

const lightPrimary = group(rgba(95, 109, 193), rgba(42, 66, 144), rgba(0, 28, 98));

export const lightTheme = {
  palette: {
    mode: 'light' as const,
    primary: lightPrimary,
    info: lightPrimary,
    secondary: group(rgba(251, 251, 251), white, snow),
    error: group(rgba(252, 77, 64), rgba(194, 0, 22), rgba(137, 0, 0)),
    warning,
    success,
    neutral,
    background: {
      ...alwaysSame.background,
      main: snow,
      content: white,
      default: white,
      hover: rgba(245, 245, 245, 0.5),
      contrast: ink,
    },
    text: {
      ...alwaysSame.text,
      primary: ink,
      secondary: rgba(0, 0, 0, 0.6),
      disabled: rgba(0, 0, 0, 0.38),
    },
    icon: { main: rgba(0, 0, 0, 0.54) },
    custom: {
      ...custom,
      outlinedPrimaryFloatingButtonBackgroundColor: white,
      outlinedPrimaryFloatingButtonBackgroundColorLight: rgba(255, 255, 255, 0.2),
      outlinedPrimaryFloatingButtonBackgroundColorHover: snow,
    },
  },
  shape,
  components: components(ink, slate, snow),
  typography,
};

const darkPrimary = group(rgba(184, 235, 255), rgba(82, 191, 233), rgba(34, 156, 212));

export const darkTheme = {
  palette: {
    mode: 'dark' as const,
    primary: darkPrimary,
    info: darkPrimary,
    secondary: group(slate, ink, night),
    error: group(rgba(255, 115, 109), rgba(199, 66, 66), rgba(144, 1, 27)),
    warning,
    success,
    neutral,
    background: {
      ...alwaysSame.background,
      main: night,
      content: ink,
      default: night,
      hover: rgba(21, 21, 21, 0.5),
      contrast: white,
    },
    text: {
      ...alwaysSame.text,
      primary: white,
      secondary: rgba(255, 255, 255, 0.6),
      disabled: rgba(255, 255, 255, 0.5),
    },
    icon: { main: white },
    custom: {
      ...custom,
      outlinedPrimaryFloatingButtonBackgroundColor: night,
      outlinedPrimaryFloatingButtonBackgroundColorLight: rgba(21, 21, 21, 0.2),
      outlinedPrimaryFloatingButtonBackgroundColorHover: ink,
    },
  },
  shape,
  components: {
    ...components(white, rgba(107, 107, 107), ink),
    MuiDivider: { styleOverrides: { root: { backgroundColor: rgba(255, 255, 255, 0.12) } } },
    MuiPaper: { styleOverrides: { root: { backgroundColor: night } } },
    MuiDialogContent: { styleOverrides: { root: { backgroundColor: night, color: white } } },
  },
  typography,
};

export type ThemeRecord = typeof lightTheme | typeof darkTheme;
