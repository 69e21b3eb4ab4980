/*
 * Tells hair materials by their base hair colour property; null is none.
 */
namespace Tesmira.Avatars;

public static class HairUtil
{
    public static bool IsHairShader(Material? material) => material != null && material.Has(CharacterView.BaseHairColor);
}
