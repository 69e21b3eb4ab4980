namespace Tesmira.Content;

/// <summary>What a piece is made of. All pieces of a part with the same surface become one mesh part with one material.</summary>
internal enum Surface
{
    /// <summary>The face's own skin comes first: decals are painted on a face part's first material.</summary>
    Face,
    Skin,
    Cloth,
    Hair,

    /// <summary>Locks that hang into the face. Drawn like other hair, and their shadow falls on the face.</summary>
    Fringe,

    /// <summary>Colours that no light changes, kept in the vertices: lips, the white of the eye.</summary>
    Painted,

    /// <summary>Drawn lines that show faintly through a fringe.</summary>
    Lash,
    Brow,
    RightIris,
    LeftIris,
    Mouth,
}
