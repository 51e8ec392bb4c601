// The icon that zqc has built into the program, as the lines of an XPM file: "width height colours characters", the
// colours ("ab c #ff0000"), and the picture, in which each pixel is the characters of its colour.
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include "graphics/x11.h"

extern const char *const *const zq_program_icon __attribute__((weak));

enum { SIDE_MAX = 1024, CHARACTERS_MAX = 8, COLORS_MAX = 65536 };

typedef struct {
    const char   *characters;
    size_t        count;                // of them
    unsigned long argb;
} COLOR;

static int compare(const void *a, const void *b)
{
    const COLOR *one = a, *other = b;
    return memcmp( one->characters, other->characters, one->count );
}

static int iskey(const char *word)
{
    static const char *const keys[] = { "c", "m", "g", "g4", "s" };     // coloured, for fewer colours, a symbol
    for( size_t i = 0; i < sizeof keys / sizeof *keys; i++ ) {
        if( strcmp( word, keys[i] ) == 0 ) {
            return 1;
        }
    }
    return 0;
}

// "s ground c light blue m white": light blue
static void findname(const char *line, char *name, size_t size)
{
    enum { WORD_MAX = 31 };
    char word[WORD_MAX + 1];
    int isname = 0, len;
    for( name[0] = 0; sscanf( line, "%31s%n", word, &len ) == 1; line += len ) {
        if( iskey( word ) ) {
            isname = word[0] == 'c';
        } else if( isname && strlen( name ) + strlen( word ) + 2 <= size ) {
            strcat( strcat( name, name[0] ? " " : "" ), word );
        }
    }
}

static unsigned long readcolor(Display *display, Colormap colormap, const char *line)
{
    enum { NAME_SIZE = 64, OPAQUE = 0xff };
    char name[NAME_SIZE];
    XColor color;
    findname( line, name, sizeof name );
    if( !zq_hX.ParseColor( display, colormap, name, &color ) ) {
        return 0;                       // "None" is transparent
    }
    return (unsigned long)OPAQUE << 24 | (color.red >> 8 & 255ul) << 16 | (color.green >> 8 & 255ul) << 8
         | (color.blue >> 8 & 255ul);
}

typedef struct {
    unsigned width, height, colors, characters;
} SIZES;

static int readsizes(const char *line, SIZES *s)
{
    return sscanf( line, "%u %u %u %u", &s->width, &s->height, &s->colors, &s->characters ) == 4
        && s->width - 1 < SIDE_MAX && s->height - 1 < SIDE_MAX && s->colors - 1 < COLORS_MAX
        && s->characters - 1 < CHARACTERS_MAX;
}

// These return the lines behind theirs, or null where one is missing or too short.
static const char *const *readcolors(const char *const *line, const SIZES *s, COLOR *to, Display *display,
                                     Colormap colormap)
{
    for( unsigned i = 0; i < s->colors; i++, line++ ) {
        if( !*line || strlen( *line ) < s->characters ) {
            return NULL;
        }
        to[i] = (COLOR){ *line, s->characters, readcolor( display, colormap, *line + s->characters ) };
    }
    qsort( to, s->colors, sizeof *to, compare );
    return line;
}

static const char *const *readpixels(const char *const *line, const SIZES *s, const COLOR *colors, unsigned long *to)
{
    for( unsigned y = 0; y < s->height; y++, line++ ) {
        if( !*line || strlen( *line ) < (size_t)s->width * s->characters ) {
            return NULL;
        }
        for( unsigned x = 0; x < s->width; x++ ) {
            COLOR wanted = { *line + (size_t)x * s->characters, s->characters, 0 };
            const COLOR *found = bsearch( &wanted, colors, s->colors, sizeof *colors, compare );
            *to++ = found ? found->argb : 0;
        }
    }
    return line;
}

void zq_hXShowIcon(Display *display, Colormap colormap, Window window)
{
    const char *const *line = &zq_program_icon ? zq_program_icon : NULL;
    SIZES s;
    if( !line || !*line || !readsizes( *line, &s ) ) {
        return;
    }
    // Window managers want the width, the height and the pixels.
    size_t len = 2 + (size_t)s.width * s.height;
    COLOR *colors = calloc( s.colors, sizeof *colors );
    unsigned long *icon = calloc( len, sizeof *icon );
    if( colors && icon && (line = readcolors( line + 1, &s, colors, display, colormap ))
        && readpixels( line, &s, colors, icon + 2 ) ) {
        icon[0] = s.width;
        icon[1] = s.height;
        zq_hX.ChangeProperty( display, window, zq_hX.InternAtom( display, "_NET_WM_ICON", False ), XA_CARDINAL, 32,
                              PropModeReplace, (unsigned char *)icon, (int)len );
    }
    free( colors );
    free( icon );
}
