// BSAVE and BLOAD: BMP pictures, and any other memory as it is.
#include <stdlib.h>
#include "files/device.h"
#include "graphics/image.h"

// ---------------------------------------------------------------------------- whole files

typedef struct {
    // Not always the start of an allocation: withoutheader returns a block that points into
    // another one. Only the block that readfile filled may be freed.
    uint8_t *bytes;
    uint64_t size;
} BLOCK;

static int32_t writefile(const char *name, BLOCK block)
{
    ZQOPEN how = { .mode = ZQ_MODE_OUTPUT, .access = ZQ_ACCESS_WRITE };
    ZQHANDLE file;
    int32_t error = zq_hSysOpen( name, &how, &file );
    if( error != ZQ_OK ) {
        return error;
    }
    // A write may take only part of the bytes, so the rest is offered again from where it stopped.
    // An empty block writes nothing and still opens and closes the file.
    for( uint64_t done = 0; done < block.size && error == ZQ_OK; ) {
        ZQINT moved = zq_hSysWrite( file, block.bytes + done, (size_t)(block.size - done),
                                    how.seekable ? (int64_t)done : ZQ_OFFSET_NONE );
        // No progress counts as an error, which also ends the loop before the changed count could
        // be used.
        error = moved > 0 ? ZQ_OK : ZQ_ERR_FILEIO;
        done += (uint64_t)moved;
    }
    int32_t closed = zq_hSysClose( file );
    // The first error wins, but a failure that shows only on closing is reported as well.
    return error != ZQ_OK ? error : closed;
}

static int32_t readall(ZQHANDLE file, BLOCK *block)
{
    int64_t size = zq_hSysSize( file );
    if( size < 0 ) {
        return ZQ_ERR_FILEIO;
    }
    // The extra byte keeps an empty file from asking for 0 bytes, for which malloc may return NULL
    // and look like a lack of memory.
    block->bytes = (uint64_t)size < PTRDIFF_MAX ? malloc( (size_t)size + 1 ) : NULL;
    if( !block->bytes ) {
        return ZQ_ERR_MEMORY;
    }
    for( block->size = 0; block->size < (uint64_t)size; ) {
        ZQINT moved = zq_hSysRead( file, block->bytes + block->size, (size_t)((uint64_t)size - block->size),
                                   (int64_t)block->size );
        // A result of 0 means that the file ended before the size it had announced; going on would
        // loop forever. The bytes stay allocated for the caller to free.
        if( moved <= 0 ) {
            return ZQ_ERR_FILEIO;
        }
        block->size += (uint64_t)moved;
    }
    return ZQ_OK;
}

// The caller frees the bytes, on errors too.
static int32_t readfile(const char *name, BLOCK *block)
{
    ZQOPEN how = { .mode = ZQ_MODE_INPUT, .access = ZQ_ACCESS_READ };
    ZQHANDLE file;
    int32_t error = zq_hSysOpen( name, &how, &file );
    if( error != ZQ_OK ) {
        return error;
    }
    error = readall( file, block );
    zq_hSysClose( file );
    return error;
}

// The name alone decides between picture and plain memory, for saving and loading alike; the
// contents are not asked. Setting bit 0x20 makes capitals small, so ".BMP" matches too.
static int ispicture(const ZQSTRING *name)
{
    static const char ending[] = ".bmp";
    const ZQINT size = sizeof ending - 1;
    if( name->len < size ) {
        return 0;
    }
    const char *at = name->data + name->len - size;
    return *at == *ending && (at[1] | 0x20) == 'b' && (at[2] | 0x20) == 'm' && (at[3] | 0x20) == 'p';
}

// ---------------------------------------------------------------------------- BMP

// Little-endian, without gaps.
typedef struct __attribute__((packed)) {
    // Packing matters because the header is copied to and from the file in one piece: a gap after
    // these two bytes would shift all later fields. The whole is 54 bytes, 14 before headersize
    // and 40 from there on.
    char     mark[2];                   // "BM"
    uint32_t filesize;
    uint32_t unused;
    uint32_t pixels;                    // where they begin
    uint32_t headersize;                // from here on
    int32_t  width;
    int32_t  height;                    // negative: the top row comes first
    uint16_t planes;
    uint16_t depth;
    uint32_t packing;
    uint32_t pixelsize;
    int32_t  xdensity, ydensity;
    uint32_t colors;                    // 0: as many as the depth allows
    uint32_t important;
} BMPHEADER;

enum { BMP_PLAIN = 0, BMP_MASKS = 3 };
// The colour masks start at byte 54 whether they follow a header of 40 bytes or are part of a
// longer one.
enum { BMP_HEADER_MIN = 40, BMP_HEADER_AT = 14, BMP_MASKS_AT = sizeof( BMPHEADER ) };

static uint64_t bmppitch(uint64_t width, uint64_t depth)
{
    // Rows are filled up to whole groups of 32 bits: 5 pixels of 24 bits are 120 bits, (120 + 31)
    // / 32 is 4 groups, so 16 bytes. Working in 64 bits keeps the product from overflowing.
    return (width * depth + 31) / 32 * 4;
}

// A program's palette array holds PALETTE's colour numbers.
static void choosepalette(uint32_t *to, const int32_t *numbers)
{
    const uint32_t *screen = zq_hPalette();
    for( int i = 0; i < ZQ_PALETTE_SIZE; i++ ) {
        to[i] = numbers ? zq_hPaletteColor( numbers[i] ) : screen[i];
    }
}

static void writerow(const ZQSURFACE *s, int32_t y, uint8_t *to, int32_t depth, const uint32_t *palette)
{
    const uint8_t *from = zq_hGfxAddress( s, 0, y );
    // savepicture allows depth 8 only for surfaces of one byte per pixel, so the indexes can be
    // copied as they are. Other depths turn each pixel into a colour, through the palette if the
    // surface holds indexes.
    if( depth == 8 ) {
        memcpy( to, from, (size_t)s->width );
        return;
    }
    for( int32_t x = 0; x < s->width; x++ ) {
        zq_hRowWrite( to, depth, x, zq_hRowRead( from, s->bytes * 8, x, palette ) );
    }
}

static int32_t savepicture(const char *name, const ZQSURFACE *s, const int32_t *numbers, int32_t depth)
{
    // Indexed by the surface's bytes per pixel, for callers that name no depth. Pixels of two
    // bytes are widened to 24 bits, as 16 is not among the depths written here.
    static const uint8_t natural[] = { [1] = 8, [2] = 24, [4] = 32 };
    depth = depth > 0 ? depth : natural[s->bytes];
    if( !(depth == 24 || depth == 32 || (depth == 8 && s->bytes == 1)) ) {
        return ZQ_ERR_ARGUMENT;
    }
    uint32_t palette[ZQ_PALETTE_SIZE];
    // Needed for depths 24 and 32 as well, where writerow looks up the colours of index pixels.
    choosepalette( palette, numbers );
    uint32_t head = sizeof( BMPHEADER ) + (depth == 8 ? sizeof palette : 0);
    uint64_t pitch = bmppitch( (uint64_t)s->width, (uint64_t)depth ), size = head + pitch * (uint64_t)s->height;
    // The zeros from calloc serve as the padding at the end of each row, which writerow does not
    // touch.
    uint8_t *bytes = size <= INT32_MAX ? calloc( (size_t)size, 1 ) : NULL;
    if( !bytes ) {
        return ZQ_ERR_MEMORY;
    }
    BMPHEADER header = {
        .mark = { 'B', 'M' }, .filesize = (uint32_t)size, .pixels = head, .headersize = BMP_HEADER_MIN,
        .width = s->width, .height = s->height, .planes = 1, .depth = (uint16_t)depth,
        .pixelsize = (uint32_t)(size - head),
    };
    memcpy( bytes, &header, sizeof header );
    if( depth == 8 ) {
        // The fourth byte of a palette entry is reserved in BMP and has to be 0, so the alpha bits
        // go.
        for( int i = 0; i < ZQ_PALETTE_SIZE; i++ ) {
            palette[i] &= ZQ_COLOR_BITS;
        }
        memcpy( bytes + sizeof header, palette, sizeof palette );
    }
    for( int32_t y = 0; y < s->height; y++ ) {
        // A positive height in the header means that the bottom row comes first, so row 0 lands
        // last.
        writerow( s, y, bytes + head + pitch * (uint64_t)(s->height - 1 - y), depth, palette );
    }
    int32_t error = writefile( name, (BLOCK){ bytes, size } );
    free( bytes );
    return error;
}

// ---------------------------------------------------------------------------- reading BMP

typedef struct {
    int32_t        width, height;
    int            topfirst;
    int32_t        depth;
    uint64_t       pitch;
    // Points into the file's bytes, which must be kept until the picture has been drawn.
    const uint8_t *pixels;
    uint32_t       palette[ZQ_PALETTE_SIZE];
    uint32_t       colors;              // so many entries come from the file
    uint32_t       red, green, blue;    // bits of a pixel
    int            hasalpha;
} PICTURE;

// Runs after readpicture has checked that the pixels begin within the file, because that position
// is its only limit for reading. At depth 4 it takes 16 entries at most, fewer if the header says
// so or if the pixels begin earlier. Entries that the file lacks end up as opaque black.
static void readpalette(PICTURE *p, const BMPHEADER *h, BLOCK file)
{
    uint64_t at = (uint64_t)BMP_HEADER_AT + h->headersize;
    uint32_t most = 1u << h->depth;
    uint32_t count = h->colors && h->colors < most ? h->colors : most;
    for( ; p->colors < count && at + 4 <= h->pixels; p->colors++, at += 4 ) {
        memcpy( &p->palette[p->colors], file.bytes + at, sizeof p->palette[0] );
    }
    for( int i = 0; i < ZQ_PALETTE_SIZE; i++ ) {
        p->palette[i] |= (uint32_t)ZQ_OPAQUE;
    }
}

static int readmasks(PICTURE *p, const BMPHEADER *h, BLOCK file)
{
    // The defaults are for 24 and 32 bits; without masks of its own, a picture of 16 bits has 5
    // bits for each colour.
    uint32_t masks[] = { 0xff0000, 0xff00, 0xff };
    if( h->depth == 16 ) {
        masks[0] = 0x7c00;
        masks[1] = 0x03e0;
        masks[2] = 0x001f;
    }
    if( h->packing == BMP_MASKS ) {
        if( file.size < BMP_MASKS_AT + sizeof masks ) {
            return 0;
        }
        memcpy( masks, file.bytes + BMP_MASKS_AT, sizeof masks );
    }
    p->red = masks[0];
    p->green = masks[1];
    p->blue = masks[2];
    // A mask of 0 must be refused: component looks for its lowest set bit and divides by it.
    return p->red && p->green && p->blue;
}

static const uint8_t *pixelrow(const PICTURE *p, int32_t y)
{
    // Callers count y from the top. If the bottom row is stored first, row 0 of a picture 10 high
    // is the file's row 9.
    return p->pixels + p->pitch * (uint64_t)(p->topfirst ? y : p->height - 1 - y);
}

// Many programs leave the alpha bytes 0 and mean an opaque picture.
static int findalpha(const PICTURE *p)
{
    // The fourth byte can be alpha only if the three masks together fill exactly the lower 24
    // bits. A single byte that is not 0 then makes all alpha values count.
    const uint32_t used = p->red | p->green | p->blue;
    for( int32_t y = 0; p->depth == 32 && used == ZQ_COLOR_BITS && y < p->height; y++ ) {
        const uint8_t *row = pixelrow( p, y );
        for( int32_t x = 0; x < p->width; x++ ) {
            if( row[4 * (size_t)x + 3] != 0 ) {
                return 1;
            }
        }
    }
    return 0;
}

static int readpicture(PICTURE *p, BLOCK file)
{
    // With this limit the height can be negated, and neither the bit position in indexat nor pitch
    // times height can overflow.
    enum { SIDE_MAX = 1 << 24 };
    BMPHEADER h;
    if( file.size < sizeof h ) {
        return 0;
    }
    memcpy( &h, file.bytes, sizeof h );
    int isdepth = h.depth == 1 || h.depth == 4 || h.depth == 8 || h.depth == 16 || h.depth == 24 || h.depth == 32;
    // Compressed pictures are refused, and masks make sense only where a pixel holds its colour
    // directly in 16 or 32 bits.
    int isplain = h.packing == BMP_PLAIN || (h.packing == BMP_MASKS && (h.depth == 16 || h.depth == 32));
    if( h.mark[0] != 'B' || h.mark[1] != 'M' || h.headersize < BMP_HEADER_MIN || !isdepth || !isplain
        || h.width < 1 || h.width > SIDE_MAX || h.height == 0 || h.height > SIDE_MAX || h.height < -SIDE_MAX ) {
        return 0;
    }
    *p = (PICTURE){ .width = h.width, .height = h.height < 0 ? -h.height : h.height, .topfirst = h.height < 0,
                    .depth = h.depth, .pitch = bmppitch( (uint64_t)h.width, h.depth ),
                    .pixels = file.bytes + h.pixels };
    // The order counts: the start is compared first, so that the subtraction cannot wrap below 0.
    // Only after this check may pixel rows be read, as findalpha does.
    if( h.pixels > file.size || p->pitch * (uint64_t)p->height > file.size - h.pixels || !readmasks( p, &h, file ) ) {
        return 0;
    }
    if( h.depth <= 8 ) {
        readpalette( p, &h, file );
    }
    p->hasalpha = findalpha( p );
    return 1;
}

static uint32_t component(uint32_t pixel, uint32_t mask)
{
    int shift = __builtin_ctz( mask );
    // Stretches a field of any width to 0 to 255. With mask 0x7c00 the shift is 10 and the largest
    // value 31: 31 gives 255, and 16 gives 16 * 255 / 31 = 131. A wide mask times 255 needs the 64
    // bits.
    return (uint32_t)((uint64_t)((pixel & mask) >> shift) * 255 / (mask >> shift));
}

static uint32_t indexat(const PICTURE *p, const uint8_t *row, int32_t x)
{
    int32_t bit = x * p->depth;
    // The leftmost pixel has the highest bits of a byte. At depth 4, pixel 2 starts at bit 8 and
    // is shifted down by 4; pixel 3 starts at bit 12 and is shifted by 0, both from byte 1.
    return p->depth == 8 ? row[x] : row[bit >> 3] >> (8 - p->depth - (bit & 7)) & ((1u << p->depth) - 1);
}

static uint32_t colorat(const PICTURE *p, const uint8_t *row, int32_t x)
{
    if( p->depth <= 8 ) {
        return p->palette[indexat( p, row, x )];
    }
    // Must start as 0, because only 2 or 3 bytes are copied over it at depths 16 and 24.
    uint32_t pixel = 0;
    size_t bytes = (size_t)p->depth / 8;
    memcpy( &pixel, row + bytes * (size_t)x, bytes );
    uint32_t alpha = p->hasalpha ? pixel & (uint32_t)ZQ_OPAQUE : (uint32_t)ZQ_OPAQUE;
    return alpha | component( pixel, p->red ) << 16 | component( pixel, p->green ) << 8 | component( pixel, p->blue );
}

static void drawpicture(const PICTURE *p, const ZQSURFACE *to)
{
    // A larger picture loses its right and lower parts; a smaller one leaves the rest of the
    // target as it was.
    int32_t width = p->width < to->width ? p->width : to->width;
    int32_t height = p->height < to->height ? p->height : to->height;
    for( int32_t y = 0; y < height; y++ ) {
        const uint8_t *row = pixelrow( p, y );
        for( int32_t x = 0; x < width; x++ ) {
            // Indexes go over unchanged, without a search for similar colours. That requires a
            // picture of at most 8 bits, which loadpicture checks first.
            uint32_t color = to->bytes == 1 ? indexat( p, row, x ) : colorat( p, row, x );
            zq_hPixelWrite( zq_hGfxAddress( to, x, y ), to->bytes, zq_hPixelFrom( to, color ) );
        }
    }
}

// An image of palette indexes brings its colours: for the program's array, or else for the screen.
static void keeppalette(const PICTURE *p, int32_t *numbers)
{
    // Only entries that the file really had are handed on; later ones keep their values.
    for( uint32_t i = 0; i < p->colors; i++ ) {
        if( numbers ) {
            numbers[i] = zq_hPaletteNumber( p->palette[i] );
        } else if( zq_hGfx.bytes == 1 ) {
            zq_hGfx.palette[i] = p->palette[i];
        }
    }
}

static int32_t loadpicture(BLOCK file, void *target, int32_t *numbers)
{
    PICTURE p;
    ZQSURFACE s;
    // The file is checked before the target is opened, so a bad file changes nothing there.
    if( !readpicture( &p, file ) ) {
        return ZQ_ERR_FILEIO;
    }
    if( !zq_hGfxOpen( &s, target ) ) {
        return ZQ_ERR_ARGUMENT;
    }
    int possible = s.bytes > 1 || p.depth <= 8;     // colours do not become palette indexes
    if( possible ) {
        drawpicture( &p, &s );
        if( p.depth <= 8 && (numbers || s.bytes == 1) ) {
            keeppalette( &p, numbers );
        }
    }
    zq_hGfxClose( &s, ZQ_CHANGED );
    return possible ? ZQ_OK : ZQ_ERR_ARGUMENT;
}

// ---------------------------------------------------------------------------- BSAVE

// Without an address the active page is meant, and its size is the most; an image knows its own.
static int32_t savememory(const char *name, const void *source, uint32_t size)
{
    ZQIMAGE image;
    if( !source ) {
        if( !zq_hGfx.memory ) {
            return ZQ_ERR_ARGUMENT;
        }
        uint64_t most = zq_hGfxPageSize();
        // A size of 0, or one larger than the page, means the whole page.
        return writefile( name, (BLOCK){ zq_hGfxPage( zq_hGfx.active ), size > 0 && size < most ? size : most } );
    }
    uint64_t bytes = size;
    if( size == 0 && zq_hImageRead( source, &image ) ) {
        // Counts from the start of the header to the end of the last row: with rows 32 bytes
        // behind the source, a pitch of 64 and a height of 10, that is 32 + 640 = 672 bytes. A
        // given size takes precedence, and 0 for memory that is no image is an error.
        bytes = (uint64_t)(image.rows - (const uint8_t *)source) + (uint64_t)image.pitch * (uint64_t)image.height;
    }
    return bytes > 0 ? writefile( name, (BLOCK){ (uint8_t *)source, bytes } ) : ZQ_ERR_ARGUMENT;
}

int32_t ZQCALL zq_GfxBsaveEx(const ZQSTRING *name, const void *source, uint32_t size,
                             const void *palette, int32_t depth)
{
    int32_t error;
    ZQSURFACE s;
    // For a picture the size argument is not used; the surface tells how much there is to save.
    if( !ispicture( name ) ) {
        error = savememory( zq_hFileName( name ), source, size );
    } else if( !zq_hGfxOpen( &s, source ) ) {
        error = ZQ_ERR_ARGUMENT;
    } else {
        error = savepicture( zq_hFileName( name ), &s, palette, depth );
        zq_hGfxClose( &s, ZQ_UNCHANGED );
    }
    ZQ_FREETEMP( name );
    return zq_hResult( error );
}

int32_t ZQCALL zq_GfxBsave(const ZQSTRING *name, const void *source, uint32_t size, const void *palette)
{
    return zq_GfxBsaveEx( name, source, size, palette, 0 );
}

// ---------------------------------------------------------------------------- BLOAD

static int32_t loadmemory(BLOCK file, void *target)
{
    if( !target && !zq_hGfx.memory ) {
        return ZQ_ERR_ARGUMENT;
    }
    // A target given by the program receives the whole file, so it must have room for that. Only
    // the page has a known size to cut at.
    uint64_t size = file.size;
    if( !target ) {
        target = zq_hGfxPage( zq_hGfx.active );
        size = size < zq_hGfxPageSize() ? size : zq_hGfxPageSize();
    }
    memcpy( target, file.bytes, (size_t)size );
    return ZQ_OK;
}

// Old programs' files begin with a mark, the address that the memory had, and its length.
static BLOCK withoutheader(BLOCK file)
{
    // One byte of mark, four of address and two of length make 7, with the length at byte 5.
    enum { MARK = 0xfd, HEADER = 7, LENGTH = 5 };
    uint16_t length;
    if( file.size <= HEADER || file.bytes[0] != MARK ) {
        return file;
    }
    memcpy( &length, file.bytes + LENGTH, sizeof length );
    // In a file of 1007 bytes with length 1000, the block starts at byte 7 and anything behind its
    // 1000 bytes would be dropped. If the length promises more than the file has, the mark was
    // just data and the file is taken whole.
    return file.size - HEADER >= length ? (BLOCK){ file.bytes + HEADER, length } : file;
}

static int isotherformat(BLOCK file)
{
    static const char *const marks[] = {
        "\x89PNG\r\n\x1a\n", "GIF87a", "GIF89a",
        // JPEG, by what comes first in it
        "\xff\xd8\xff\xdb", "\xff\xd8\xff\xe0", "\xff\xd8\xff\xe1", "\xff\xd8\xff\xe2", "\xff\xd8\xff\xec",
        "\xff\xd8\xff\xed", "\xff\xd8\xff\xee", "\xff\xd8\xff\xfe",
    };
    for( size_t i = 0; i < sizeof marks / sizeof *marks; i++ ) {
        // strlen works here because none of the marks contains a zero byte.
        size_t len = strlen( marks[i] );
        if( file.size >= len && memcmp( file.bytes, marks[i], len ) == 0 ) {
            return 1;
        }
    }
    return 0;
}

// The window or an image. A program may fill other memory with any file, as for a decoder of its own.
static int isdrawnon(const void *target)
{
    int32_t kind;
    ZQIMAGE image;
    if( !target ) {
        return 1;
    }
    // Copied, since the program's memory need not be aligned for an int32_t. Memory that does not
    // begin with this kind counts as plain and may take any file.
    memcpy( &kind, target, sizeof kind );
    return kind == ZQ_HEADER_KIND && zq_hImageRead( target, &image );
}

static int32_t load(const ZQSTRING *name, void *target, void *palette, BLOCK (*body)(BLOCK))
{
    // Starts empty so that free gets NULL when the file could not be opened.
    BLOCK file = { 0 };
    int32_t error = readfile( zq_hFileName( name ), &file );
    if( error == ZQ_OK ) {
        // A name ending in .bmp comes first and never reaches body. Other picture formats are
        // refused only where their bytes would show up as pixels; everything else is copied.
        error = ispicture( name ) ? loadpicture( file, target, palette )
              : isotherformat( file ) && isdrawnon( target ) ? ZQ_ERR_FILEIO
              : loadmemory( body ? body( file ) : file, target );
    }
    free( file.bytes );
    ZQ_FREETEMP( name );
    return zq_hResult( error );
}

int32_t ZQCALL zq_GfxBload(const ZQSTRING *name, void *target, void *palette)
{
    return load( name, target, palette, NULL );
}

int32_t ZQCALL zq_GfxBloadQB(const ZQSTRING *name, void *target, void *palette)
{
    return load( name, target, palette, withoutheader );
}
